/*
 * Holds the exhibitors of each conference in memory and serves them through the shared keep calls,
 * with a list of its own that leaves out the long texts. Seed records are built by exhibitor,
 * which fills in defaults that single entries override. Copying a conference's exhibitors to
 * another goes through copyRecords and starts their view counts at zero.
 */
import { paged, records } from '../core.ts'
import { pictureOf } from '../stage-academic/experts.ts'
import { copyRecords, keep, matching } from '../keep.ts'

/** The companies that exhibit, which the backend calls merchants. */

interface Exhibitor extends Record<string, unknown> {
  id: number
  activityId: string
  name: string
}

/**
 * The sort number is the id's remainder by 1000: 9001 gives 1, and so does 20001 in its own
 * conference.
 */
const exhibitor = (id: number, name: string, rest: object = {}): Exhibitor => ({
  id,
  activityId: '1001',
  name,
  nameEn: '',
  picUrl: pictureOf(name),
  isBig: 0,
  paixu: id % 1000,
  viewCount: 10,
  uvCount: 0,
  virtualViewCount: 0,
  username: '',
  mobile: '',
  url: '',
  brief: `${name}的展品与服务`,
  briefEn: '',
  content: '',
  contentEn: '',
  createOn: '2026-03-02 10:00:00',
  updateOn: '2026-04-10 16:20:00',
  ...rest,
})
/**
 * Pads to two digits, so 3 reads 03, while 1040 stays as it is.
 */
const numbered = (n: number) => `参展商 ${String(n).padStart(2, '0')}`

/**
 * Ids 9003 to 9035 are numbered 03 to 35, and the last five of them are big. Conference 1003 gets
 * 1040 plain ones, enough to fill many pages.
 */
const exhibitors = records<Exhibitor[]>(() => [
  exhibitor(9001, '云杉医疗器械', {
    nameEn: 'Yunshan Medical Devices',
    isBig: 1,
    viewCount: 1200,
    uvCount: 860,
    virtualViewCount: 300,
    username: '顾南舟',
    mobile: '13800006001',
    url: 'https://yunshan.example',
    brief: '心血管介入器械的研发与制造',
    briefEn: 'Development and manufacture of devices for cardiovascular intervention',
    content: `<p>专注<strong>心血管介入</strong>二十年。</p><p><img src="${pictureOf('云杉展台')}"></p>`,
    contentEn: '<p>Twenty years of <strong>cardiovascular intervention</strong>.</p>',
  }),
  exhibitor(9002, '临江生物', {
    isBig: 1,
    viewCount: 800,
    uvCount: 510,
    username: '许临川',
    mobile: '0571-88006002',
    brief: '体外诊断试剂与仪器',
    content: '<p>展台提供<strong>心肌标志物</strong>快速检测演示。</p>',
  }),
  ...Array.from({ length: 33 }, (_, n) => exhibitor(9003 + n, numbered(n + 3), { isBig: n < 28 ? 0 : 1 })),
  exhibitor(9036, '松岭影像', { nameEn: 'Songling Imaging', picUrl: '', viewCount: 0 }),
  ...Array.from({ length: 1040 }, (_, n) =>
    exhibitor(20_001 + n, numbered(n + 1), { activityId: '1003', picUrl: '' }),
  ),
])

/** Nobody has looked at them there yet */
export const copyExhibitors = (from: string, to: string) =>
  copyRecords(exhibitors, from, to, (one) => ({ ...one, viewCount: 0, uvCount: 0 }))

keep(
  '/merchant/merchant',
  exhibitors,
  { one: 'merchant' },
  {
    'GET /list': ({ query }) => {
      // Works on copies, so blanking both texts for the list leaves the stored records whole.
      const short = exhibitors.value.map((row) => ({ ...row, content: undefined, contentEn: undefined }))
      return paged(matching(short, query), query)
    },
  },
)
