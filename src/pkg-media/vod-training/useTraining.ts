/*
 * Brings together everything the training page works with: the halls, the ledger of learners, the
 * export, the entry code and the opened learner. Starting the page loads halls and ledger
 * together; pulling down does the same and raises a counter that other parts can watch. Filters
 * are written first and the list is then asked again, with the question built from them. Switching
 * halls to replay asks first, remembers which halls were named, and checks them again before it
 * changes anything.
 */
import { computed, reactive, ref } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { useShareLink } from '@/components/useShareLink.ts'
import { findPlacesByActivity, updatePlaceQuickConfig } from '@/services/api/places.ts'
import { getVodTrainingSummary, vodTrainingExportUrl } from '@/services/api/training.ts'
import { toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import { openOwnFile } from '@/services/files.ts'
import { formatDay } from '@/services/format/date.ts'
import { namesInQuestion } from '@/services/format/facts.ts'
import { cleanFileName } from '@/services/format/fileName.ts'
import { normalizeId } from '@/services/format/id.ts'
import { isOne, textOf, type Row } from '@/services/format/record.ts'
import { shortLinkOf } from '@/services/shortLinks.ts'
import { buildSiteLink, resolveSiteBase } from '@/services/siteLinks.ts'
import { toLearner, toTrainingFigures, type Learner } from './learners.ts'
import { useLearner } from './useLearner.ts'

/**
 * Scrolling to the end loads more learners on the first of these tabs only.
 */
type TrainingTab = 'learners' | 'courses'

const ON_AIR = 1
const REPLAY = 2

/**
 * A hall without a playStatus counts as 0, neither on air nor replay, and so is among the closed
 * ones.
 */
const toTrainingHall = (row: Row) => ({
  id: normalizeId(row.id),
  name: textOf(row.name) || '培训课程间',
  pushKey: textOf(row.pushKey),
  playStatus: Number(row.playStatus ?? 0),
})
export type TrainingHall = ReturnType<typeof toTrainingHall>

/** The recorded training of a conference: who has finished it, and what it is made of. */
function createTraining() {
  const page = usePage({
    // Wrapped in functions because reload, tab and list are constants declared further down;
    // reading them while this line runs would throw.
    start: () => reload(),
    pull: () => refresh(),
    reachBottom: () => tab.value === 'learners' && list.more(),
  })
  const mayConfig = computed(() => page.may('vod_training:config'))

  const tab = ref<TrainingTab>('learners')

  // ---------- Halls ----------

  const halls = useLoad(async () => {
    const { result = [] } = await findPlacesByActivity(page.activityId, page.at)
    return (result as unknown as Row[])
      .filter(({ vodTrainingMode }) => isOne(vodTrainingMode))
      .map(toTrainingHall)
  })
  /** Learners may not get in there */
  const closed = computed(() => (halls.value ?? []).filter(({ playStatus }) => playStatus !== REPLAY))

  async function readClosed() {
    // A failed read is thrown, so that nobody decides on a list of halls that may be out of date.
    if (!(await halls.reload({ quiet: true }))) throw halls.error
    return closed.value
  }
  const isOnAir = ({ playStatus }: TrainingHall) => playStatus === ON_AIR
  const namesOf = (some: TrainingHall[]) =>
    namesInQuestion(
      some.map(({ name }) => name),
      '个会场',
    )

  /** Only those that the question named */
  let named: TrainingHall[] = []
  // Fills named as a side effect, which openAll relies on. With no closed hall there is no
  // question to put; a hall on air adds the warning that its broadcast ends and turns the dialog
  // red.
  async function askForReplay(): Promise<HostModalOptions | undefined> {
    named = await readClosed()
    if (!named.length) return undefined
    const onAir = named.filter(isOnAir)
    const live = onAir.length ? `其中${namesOf(onAir)}正在直播，切换后直播立即结束。` : ''
    return {
      title: '切换培训会场为回放态',
      content: `确认将${namesOf(named)}切换为「回放态」以便学员正常进入学习？${live}`,
      confirmText: '确认切换',
      tone: live ? 'danger' : undefined,
    }
  }
  const openAll = useAction(
    async () => {
      // Time passes between question and answer, so the state is read once more. A hall that had
      // playStatus 0 when asked and has 1 now stops everything before the first update. One that
      // was on air already doesn't, since the question warned of it.
      const onAir = (await readClosed()).filter(isOnAir)
      const begun = onAir.filter(({ id }) => named.some((hall) => hall.id === id && !isOnAir(hall)))
      if (begun.length) throw new Outdated(`${namesOf(begun)}已开始直播，请核对后再操作`)
      // Goes through the halls of the question, not the fresh list, so one that appeared since is
      // left alone. They are switched one after another; if one fails, those before it stay
      // switched.
      for (const { id } of named)
        await updatePlaceQuickConfig({ id, playStatus: REPLAY, confirmPlayStatusChange: true }, page.at)
      toastSuccess('已全部切换为回放态')
    },
    { ask: askForReplay, failed: '切换回放态失败，请重试', reload: halls.reload },
  )

  // ---------- Ledger ----------

  const filters = reactive({ keyword: '', studyStatus: '', examStatus: '' })
  // Three or more digits and nothing else are searched as a mobile number, anything else as a
  // name: '138' asks by mobile, '12' by contact.
  const asked = () => {
    const text = filters.keyword.trim()
    const who = /^\d{3,}$/.test(text) ? { mobile: text } : { contact: text }
    return { ...who, studyStatus: filters.studyStatus, examStatus: filters.examStatus }
  }
  // Never set back, so that entries without an id on later pages don't repeat the key of an
  // earlier one.
  let place = 0 // in the ledger: for entries without an id
  const readPage = pagesOf(
    page,
    async (query, at) => {
      const { kpi, records, ...reply } = await getVodTrainingSummary(query, at)
      // The totals come with the rows in one reply; without a kpi, stats stays empty rather than
      // showing zeros.
      return { ...reply, result: records, stats: kpi && toTrainingFigures(kpi) }
    },
    (row) => toLearner(row, String(++place)),
  )
  const list = usePagedList({ question: asked, load: readPage, key: ({ key }: Learner) => key, limit: 30 })

  // Halls and ledger are read side by side, as neither needs the other.
  const reload = (how?: { quiet: boolean }) => Promise.all([halls.reload({ quiet: true }), list.reload(how)])
  /** Counted, for what else shows on the page */
  const refreshes = ref(0)
  function refresh() {
    refreshes.value += 1
    return reload()
  }
  // The filters have to be written before the reload, because asked reads them when the question
  // is made.
  function narrow(change: Partial<typeof filters>) {
    Object.assign(filters, change)
    return list.reload()
  }
  const clear = () => narrow({ keyword: '', studyStatus: '', examStatus: '' })

  /** As they are now. What was just changed may have taken them out of the list: then without the filters. */
  async function readAgain({ id, contact, mobile }: Learner) {
    const isSame = (learner: Learner) => learner.id === id
    // The reloaded list is tried first. With the filter on 'learning', somebody just marked as
    // finished may be missing from it, and the search below finds them.
    const listed = (await list.reload({ quiet: true })) && list.rows.find(isSame)
    if (listed) return listed
    const isWhole = /^\d+$/.test(mobile) // the server may mask it
    // Asks by the full number, or by name where the mobile has other characters than digits.
    // Several people may share a name, so the id still decides which one it is.
    const found = await readPage({ page: 1, limit: 30 }, isWhole ? { mobile } : { contact })
    const learner = found?.list?.find(isSame)
    if (!learner) throw new Error('未找到该学员')
    return learner
  }

  const download = useAction(
    () => {
      // Exports by the question of the list, so the file follows the same filters as the rows.
      const url = vodTrainingExportUrl({ activityId: page.activityId, ...list.question })
      const name = cleanFileName((page.name || '录播培训').replace(/\s+/g, '_'), 48)
      const day = formatDay().replaceAll('-', '')
      return openOwnFile(url, `${name}_培训考核总台账_${day}.xlsx`, page.at)
    },
    { failed: '导出失败' },
  )

  // ---------- For learners ----------

  const code = useShareLink()
  function showCode() {
    // Read once when the code is opened, so the badge and the message to share give the same
    // number; 0 leaves it out of both.
    const required = list.stats?.required ?? 0
    return code.open(
      {
        title: '录播培训 · 学员学习入口码',
        subtitle: page.name || '微信扫码直达线上培训课程列表',
        badge: required ? `必修 ${required} 节` : '学习入口',
        hint: '微信扫码进入培训学习页 · 长按码图可保存发送给学员',
      },
      async () => {
        // The order matters: the target is built on the site's base, and the short link needs
        // both. The first training hall identifies the link, or the conference when there is none.
        const baseUrl = await resolveSiteBase(page.at)
        const targetUrl = buildSiteLink(baseUrl, `lives/index?id=${encodeURIComponent(page.activityId)}`)
        const businessId = halls.value?.[0]?.id ?? page.activityId
        const link = { appid: page.at, baseUrl, targetUrl, businessType: 'live', businessId }
        const url = await shortLinkOf(link, '原学习入口链接')
        const count = required ? `（共 ${required} 节必修课程）` : ''
        const title = `【${page.name || '线上录播培训'}】学员录播学习入口${count}`
        return { url, shareMessage: `${title}\n点击链接进入课程学习并完成结业考核：${url}` }
      },
      '生成学习入口码失败',
    )
  }

  return reactive({
    page,
    tab,
    halls,
    closed,
    openAll,
    reload,
    refresh,
    refreshes,
    list,
    filters,
    narrow,
    clear,
    download,
    code,
    showCode,
    isNarrowed: computed(() => Object.values(filters).some((text) => text.trim())),
    mayConfig,
    mayExport: computed(() => page.may('vod_training:export')),
    mayManage: computed(() => page.may('vod_training:manage')),
    learner: useLearner(page, readAgain),
  })
}

/**
 * createTraining isn't exported; a page starts the training and its parts reach it through these
 * two.
 */
export const { start: startTraining, use: useTraining } = sharedByPage(createTraining)
