import { on, records, Refusal, stamp, type Handler } from './core.ts'
import { copyRecords, keep, oneOf } from './keep.ts'
import { pathOfFile } from './media/files.ts'

/** What is set for a conference beside its record, each page with fields of its own. */
interface Settings {
  id: number
  activityId: string
  [field: string]: unknown
}

export const settings = records<Settings[]>(() => [
  {
    id: 901,
    activityId: '1001',
    guestInvitation: 0,
    invitationFileUrl: pathOfFile('春季心血管年会-会议通知.pdf'),
    invitationFileName: '春季心血管年会-参会通知.pdf',
    invitationSealUrl: '/wx/expert/picture/公章',
    enableGuestRelay: 1,
    relayAllowProxy: 1,
    relayAllowEdit: 0,
    relayNameMask: 1,
    relayVerifyMode: 'mobile_last4',
    relayDeadline: stamp(2, '18:00:00'),
    enableGuestSelfSign: 0,
    relayShowSelfSign: 1,
    selfSignDefaultFee: 500,
    invoiceBuyerName: '云杉医学会',
    invoiceBuyerTaxNo: '51330100YS1001001X',
    invoiceItemName: '会议服务费',
    invoiceRemarkRule: '备注栏注明「春季心血管年会」及参会人姓名',
    invoiceBankAndAddress: '云杉银行会展支行 33010010002001001，云杉市会展路 1 号 0570-8800100',
    association: '云杉医学会',
    contact: '程亦可',
    mobile: '0570-8800100',
  },
])
export const settingsOf = (activityId: unknown) =>
  settings.value.find((one) => one.activityId === String(activityId))

/** A copy has the same people to turn to; all else is set anew. */
export const copyOrganiser = (from: string, to: string) =>
  copyRecords(settings, from, to, ({ id, activityId, association, contact, mobile }) => ({
    id,
    activityId,
    association,
    contact,
    mobile,
  }))

// ---------- Writes that may come twice ----------

let lastToken = 0
const tokens = records(() => new Set<string>())
on('GET /common/createToken', () => {
  const token = `t${++lastToken}`
  tokens.value.add(token)
  return { result: token }
})

/** What comes again with its token has been done already. */
export const once =
  (write: Handler): Handler =>
  (call, ...ids) => {
    const { repeatToken, ...body } = call.body
    return tokens.value.delete(repeatToken) ? write({ ...call, body }, ...ids) : {}
  }

/** The same, where the page itself makes the id: who asks again gets the first answer. */
const answered = records(() => new Map<string, ReturnType<Handler>>())
export const onceById =
  (write: Handler): Handler =>
  (call, ...ids) => {
    const { requestId, ...body } = call.body
    if (!requestId) throw new Refusal('缺少防重编号')
    if (!answered.value.has(requestId)) answered.value.set(requestId, write({ ...call, body }, ...ids))
    return answered.value.get(requestId)
  }

let lastId = 720_000

/** Saves and updates that carry a token. What an update doesn't send is lost. */
export const tokenWrites = <Row extends { id: number }>(kept: { value: Row[] }): Record<string, Handler> => ({
  'POST /save': once(({ body }) => void kept.value.push({ ...body, id: ++lastId } as Row)),
  'POST /update': once(({ body }) => {
    const { id } = oneOf(kept.value, body.id)
    kept.value = kept.value.map((row) => (row.id === id ? ({ ...body, id } as Row) : row))
  }),
})

keep(
  '/activity/activityconfig',
  settings,
  { one: 'activityConfig' },
  {
    'GET /findByActivityId/:id': (_call, id) => ({ result: settingsOf(id) ?? null }),
    ...tokenWrites(settings),
  },
)
