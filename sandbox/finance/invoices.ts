/*
 * Keeps three linked stores of invoice data: a library of titles, the wishes written into the
 * attendees' own records, and a pool of collected requests. Names and tax codes come from the
 * titles, so the seeds for attendees and pool look them up there. A sync request copies titles
 * from the attendees behind a conference's orders into the pool. Other modules read an attendee's
 * invoice fields through the exported helpers.
 */
import { orders, personOf } from '../ops-biz/applyOrders.ts'
import { on, paged, records, stamp, type Call } from '../core.ts'
import { hosted, pathOfFile } from '../media/files.ts'
import { keep, matching, oneOf } from '../keep.ts'
import { once } from '../settings.ts'
import { attendees, YUNSHAN, type Attendee } from '../world.ts'

/** Who wants an invoice in which name. An attendee's own stands in their record, the others in a pool. */

// ---------- The library of titles ----------

interface Title {
  id: number
  appid: string
  invoiceName: string
  invoiceCode: string
  invoiceBank: string
  invoiceAccount: string
  invoiceMobile: string
  invoiceAddress: string
}

const towns = ['云杉市', '临江市', '青禾县', '松岭区']
const clinics = ['儿童医院', '妇幼保健院', '口腔医院', '康复医院', '急救中心']
const hospitals = ['松岭区社区卫生服务中心', '青禾县人民医院', '临江医科大学附属医院']
/**
 * Four towns times five clinics make 20 names; slice(1) drops the first, and five more follow.
 * That gives 24 titles with ids from 95001 to 95024.
 */
const names = [
  ...towns.flatMap((town) => clinics.map((clinic) => town + clinic)).slice(1),
  ...hospitals,
  '云杉市中医院',
  '云杉市第一人民医院',
]

/** The newest is the last. */
const titles = records<Title[]>(() =>
  names.map((invoiceName, n) => ({
    id: 95_001 + n,
    appid: YUNSHAN,
    invoiceName,
    invoiceCode: `12330100YS${1_001_000 + n}X`,
    ...(invoiceName === '云杉市中医院'
      ? { invoiceAddress: '', invoiceBank: '', invoiceAccount: '', invoiceMobile: '' }
      : {
          invoiceAddress: `云杉市健康路 ${n + 1} 号`,
          invoiceBank: '云杉银行城东支行',
          invoiceAccount: `3301001000${1000 + n}`,
          invoiceMobile: `0571-8800${1000 + n}`,
        }),
  })),
)
/**
 * Without an appid in the call, titles of all tenants are listed. toReversed makes a copy, so the
 * stored order, on which the next id depends, stays as it is.
 */
const titlesOf = (call: Call) =>
  titles.value.filter(({ appid }) => !call.appid || appid === call.appid).toReversed()

// A title has no field called name, so the list's name parameter is blanked and its text handed on
// as the keyword.
keep(
  '/invoice/invoice',
  titles,
  { one: 'invoice' },
  {
    'GET /list': (call) =>
      paged(
        matching(titlesOf(call), { ...call.query, name: '', keyword: call.query.name ?? '' }),
        call.query,
      ),
    'POST /save': once(({ appid, body }) => {
      // The tenant and the id are set after the body is spread, so values sent by the caller can't
      // replace them. The new id is the last title's plus one, which needs a library that isn't
      // empty and new titles added at the end.
      titles.value.push({ ...(body as Title), appid, id: titles.value.at(-1)!.id + 1 })
    }),
    'POST /update': once(({ body }) => void Object.assign(oneOf(titles.value, body.id), body)),
  },
)
// A missing search text becomes the empty string, which each name includes, so all of the tenant's
// titles come back.
on('GET /web/invoice/findByInvoiceName', (call) => ({
  result: titlesOf(call).filter(({ invoiceName }) => invoiceName.includes(call.query.invoiceName ?? '')),
}))

// ---------- What attendees asked for ----------

const asked = {
  isInvoice: 1,
  invoiceNature: '普通发票',
  invoiceType: '企业/事业单位',
  invoiceContent: '会议费',
}
/**
 * The unit must be in the library: for an unknown one find returns undefined, and reading its
 * invoiceCode throws.
 */
const inNameOf = (unit: string) => ({
  invoiceName: unit,
  invoiceCode: titles.value.find(({ invoiceName }) => invoiceName === unit)!.invoiceCode,
})
/**
 * The number makes phone and account differ from one holder to the next. Attendees use 1 to 13 and
 * the pool starts at 20, so the two ranges don't meet.
 */
const special = (n: number) => ({
  invoiceNature: '增值税专用发票',
  invoiceAddress: `云杉市城东路 ${n} 号`,
  invoiceMobile: `0571-8801${1000 + n}`,
  invoiceBank: '云杉银行城东支行',
  invoiceAccount: `3301001001${1000 + n}`,
})

// Run for its effect on the attendees, as forEach returns nothing to keep. slice copies the list
// but not the people in it, so Object.assign writes into the shared records.
records(() =>
  attendees.value.slice(3, 16).forEach((person, n) => {
    const { contact, unit } = person
    if (contact === '方思齐') return // pays nothing
    Object.assign(person, asked, { invoiceStatus: 1 })
    // Two attendees ask for an invoice but receive no title here. The sync below passes over an
    // order whose guest has no invoiceName.
    if (!['宋时雨', '唐嘉木'].includes(contact)) Object.assign(person, inNameOf(unit))
    if (['许文博', '何景行', '顾行舟'].includes(contact))
      Object.assign(person, special(n + 1), { email: `caiwu${n}@yunshan.example` })
    // The last four positions of the slice, 9 to 12, go on to get a file and status 2, so
    // waitsForInvoice no longer holds for them.
    if (n < 9) return
    const invoiceFileUrl = pathOfFile('春季心血管年会-会议通知.pdf')
    const file = { invoiceFileUrl, invoiceFileName: `${contact}-电子发票.pdf` }
    Object.assign(person, file, { invoiceStatus: 2, invoiceUploadTime: stamp(-2, '15:20:00') })
  }),
)

/** An attendee's record names these fields, and those of their orders do */
export function invoiceOf(person: Attendee, call: Pick<Call, 'origin'>): Record<string, unknown> {
  // Fields are picked by the start of their names, so a new one beginning with invoice, isInvoice
  // or email is passed on without a change here.
  const fields = Object.entries(person).filter(([name]) => /^(invoice|isInvoice|email)/.test(name))
  const own = Object.fromEntries(fields)
  // The record holds a path, which is turned into an address for the caller's origin only when
  // answering. Without a file, spreading undefined adds nothing.
  return { ...own, ...(own.invoiceFileUrl && { invoiceFileUrl: hosted(own.invoiceFileUrl, call) }) }
}

export const waitsForInvoice = (person: Attendee & { isInvoice?: number; invoiceStatus?: number }) =>
  person.isInvoice === 1 && person.invoiceStatus !== 2

// ---------- The pool ----------

interface Collected {
  id: number
  activityId: string
  activityUserId: number | null
  contact: string
  mobile: string
  isInvoice: number
  invoiceNature: string
  invoiceType: string
  invoiceName: string
  invoiceCode?: string
  createOn: string
}

/**
 * Shared by the seed and by later syncs. Building the pool sets it back first, so the seeded rows
 * get the same ids each time.
 */
let lastId = 96_000
/**
 * Fields come last and may override the defaults, createOn included. Someone passed without an id
 * gets activityUserId null, which statsOf counts as not applied.
 */
const collected = (
  { id, activityId = '1001', contact, mobile }: Pick<Attendee, 'contact' | 'mobile'> & Partial<Attendee>,
  fields: Partial<Collected> & { invoiceName: string },
): Collected => ({
  id: ++lastId,
  activityId,
  activityUserId: id ?? null,
  createOn: stamp(),
  contact,
  mobile,
  ...asked,
  ...fields,
})

const visitors = ['洪亦舟', '卓文君', '闻人晓', '巫启明', '蓝若水', '柏长青']

const pool = records<Collected[]>(() => {
  lastId = 96_000
  const person = (contact: string) => attendees.value.find((one) => one.contact === contact)!
  // The unit is taken out because a pool row has no such field; it serves to look up title and
  // code. Extra fields win over both.
  const linked = ({ unit, ...one }: Attendee, fields = {}) => collected(one, { ...inNameOf(unit), ...fields })
  // In the first group n % 6 is 0 for the first, seventh and thirteenth guest, who get the special
  // kind. Four rows in a row share a day: row 5 is dated two days ago, as -1 - floor(5 / 4) is -2,
  // at 15:05:00.
  return [
    ...attendees.value.slice(16, 34).map((one, n) => linked(one, n % 6 ? {} : special(n + 20))),
    linked({ ...person('陆清扬'), mobile: person('宋时雨').mobile }),
    ...visitors.map((contact, n) =>
      collected(
        { contact, mobile: `1370000000${n}` },
        n % 2 ? inNameOf(hospitals[1]!) : { invoiceType: '个人/非企业单位', invoiceName: contact },
      ),
    ),
    linked(person('唐嘉木')),
  ].map((one, n) => ({ ...one, createOn: stamp(-1 - Math.floor(n / 4), `1${n % 10}:05:00`) }))
})

/**
 * Special invoices count only where an invoice is wanted at all, so specialInvoiceCount can't
 * exceed needInvoiceCount.
 */
function statsOf(own: Collected[]) {
  const count = (isIt: (one: Collected) => unknown) => own.filter(isIt).length
  return {
    totalCount: own.length,
    needInvoiceCount: count(({ isInvoice }) => isInvoice),
    specialInvoiceCount: count(({ isInvoice, invoiceNature }) => isInvoice && invoiceNature.includes('专')),
    appliedCount: count(({ activityUserId }) => activityUserId),
    unappliedCount: count(({ activityUserId }) => !activityUserId),
  }
}

keep(
  '/activity/activityinvoicecollect',
  pool,
  { one: 'activityInvoiceCollect', check: (row) => ({ ...row, updateOn: stamp() }) },
  {
    'GET /list'({ query: { invoiceNature = '', ...query } }) {
      // The figures are taken over the whole conference before the search narrows it, so they
      // don't change with the filters. invoiceNature is tested apart from the other filters, by
      // part of its text; left out, it fits each row.
      const own = pool.value.filter(({ activityId }) => activityId === query.activityId)
      const found = matching(own, query).filter((one) => one.invoiceNature.includes(invoiceNature))
      return { ...paged(found, query), stats: statsOf(own) }
    },
    /** What is complete already stays as it is. */
    'POST /syncFromRegistrations'({ query }) {
      const summary = { insertedCount: 0, updatedCount: 0, skippedCount: 0 }
      for (const order of orders.value) {
        const person = personOf(order) as Attendee & Collected
        const { invoiceNature, invoiceType, invoiceName, invoiceCode } = person
        // Orders of other conferences, those with status 2 and guests without a title are passed
        // over and appear in none of the three counts.
        if (order.activityId !== query.activityId || order.status === 2 || !invoiceName) continue
        const fields = { invoiceNature, invoiceType, invoiceName, invoiceCode }
        // Matching by the attendee's id keeps one row per guest: a second order of the same guest
        // finds the row just inserted and is counted as skipped. Running the sync twice on the
        // same data therefore inserts nothing the second time.
        const known = pool.value.find(({ activityUserId }) => activityUserId === person.id)
        if (known?.invoiceName) {
          summary.skippedCount++
        } else if (known) {
          // A known row without a title is filled in place and keeps its id, contact and createOn.
          Object.assign(known, fields)
          summary.updatedCount++
        } else {
          pool.value.unshift(collected(person, fields))
          summary.insertedCount++
        }
      }
      return { summary }
    },
  },
)
