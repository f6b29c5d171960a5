import { on, records, switches } from '../core.ts'

/** Releases of the console itself. None is on offer until a test, or you, offer one. */
interface Release {
  versionCode: number
  versionName: string
  packageType: string
  updateMode: string
  [field: string]: unknown
}

const offered = records<Release | undefined>(() => undefined)

const open = { open: true }

on(
  'GET /mobile/admin/version/check',
  ({ query }) => {
    const release = offered.value
    const newer = release && release.versionCode > Number(query.versionCode)
    return { data: { hasUpdate: !!newer, ...(newer && release) } }
  },
  open,
)
on('POST /mobile/admin/version/report', () => ({}), open)

/** `{ updateMode: "FORCE" }` offers a release, with any field of the reply; an empty body withdraws it. */
switches.release = (fields: Partial<Release>) => {
  const release = {
    releaseId: 'demo-113',
    packageType: 'WEB',
    updateMode: 'PROMPT',
    versionCode: 113,
    versionName: '1.1.3',
    releaseNotes: '- 签到结果显示座位与备注\n- 离线签到补传更快\n- 修复个别机型无法打印胸卡',
  }
  offered.value = Object.keys(fields).length ? { ...release, ...fields } : undefined
}
