import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { useBackOnline } from '@/components/useBackOnline.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useShareLink } from '@/components/useShareLink.ts'
import { useSiteBase } from '@/components/useSiteBase.ts'
import { getReviewProgress, getSubmissionStats } from '@/services/api/papers.ts'
import { copyText } from '@/services/clipboard.ts'
import { toastWarning } from '@/services/feedback.ts'
import { buildPaperLink, resolveSiteBase } from '@/services/siteLinks.ts'
import { toPaperCall, toPaperReviewer, type Paper, type PaperReviewer } from './papers.ts'
import { readPaperCall, usePaperCall } from './usePaperCall.ts'
import { usePaperDetail } from './usePaperDetail.ts'
import { usePaperForm } from './usePaperForm.ts'
import { usePaperReview } from './usePaperReview.ts'
import { usePapers } from './usePapers.ts'
import { useReviewerMarks } from './useReviewerMarks.ts'
import { readReviewers, useReviewers } from './useReviewers.ts'
import { useReviewGroups } from './useReviewGroups.ts'

export type PaperTab = 'submissions' | 'reviewers' | 'config' | 'stats'

/** Who is to get a mail. `scene` is the code of a template, `total` counts those that a long list left out, too. */
export type PaperMailing = { scene?: string; total?: number } & (
  | { audience: 'paper'; records: readonly Paper[] }
  | { audience: 'reviewer'; records: readonly PaperReviewer[] }
)

/** The call for papers of a conference, from the first paper to the letter of acceptance: joins the parts of its page. */
function createPaperPage() {
  const page = usePage({
    start: reload,
    pull: reload,
    reachBottom: () => tab.value === 'submissions' && papers.list.more(),
  })
  const tab = ref<PaperTab>('submissions')

  const canManage = computed(() => page.may('paper:review', 'paper:submission'))

  // ---------- What all parts need ----------

  /** null: the conference has none. Until that is known, nobody is offered to make one. */
  const call = useLoad(async () => {
    const found = await readPaperCall(page)
    return found ? toPaperCall(found) : null
  })
  const callId = () => call.value?.id ?? ''

  const stats = useLoad(async (id) => {
    if (!id) return {}
    const { stats: found, data } = await getSubmissionStats(id, page.at)
    return found ?? data ?? {}
  }, callId)
  const progress = useLoad(async (id) => {
    if (!id) return {}
    const { progress: found, data } = await getReviewProgress(id, page.at)
    return found ?? data ?? {}
  }, callId)

  /** All of the conference, the disabled ones too */
  const reviewers = useLoad(async () => (await readReviewers(page)).map(toPaperReviewer))
  const reviewerDesk = useReviewers(page, reviewers)
  const groups = useReviewGroups(page, call, () => reviewers.value)

  const papers = usePapers({ page, call, reviewers })
  const config = usePaperCall(page, call, async () => {
    await call.reload({ quiet: true })
    await reloadPapers()
  })
  const detail = usePaperDetail({ page, reload: reloadPapers, deleted: papers.selection.untick })
  const form = usePaperForm({ page, call, reload: reloadPapers })
  const review = usePaperReview({ page, selection: papers.selection, reload: reloadPapers })

  // ---------- Loading ----------

  async function reloadFigures() {
    if (call.value !== undefined)
      await Promise.all([stats.reload({ quiet: true }), progress.reload({ quiet: true })])
  }
  /** After papers have changed */
  function reloadPapers() {
    if (detail.opened) void detail.reload()
    return Promise.all([reloadFigures(), papers.list.reload({ quiet: true })])
  }

  async function reload() {
    if (!page.activityId) return
    await call.reload({ quiet: true })
    if (tab.value === 'config') config.show()
    if (tab.value === 'reviewers') void reloadReviewerDesk()
    await Promise.all([reloadFigures(), reviewers.reload({ quiet: true }), papers.list.reload()])
  }
  useBackOnline(() => call.state === 'failed', reload)
  const reloadReviewerDesk = () => Promise.all([reviewerDesk.list.reload({ quiet: true }), groups.look()])
  watch(tab, (now) => {
    if (now === 'stats') void reloadFigures()
    if (now === 'reviewers') void reloadReviewerDesk()
  })

  // ---------- Entries on the attendee site ----------

  const site = useSiteBase(() => page.ready && page.at)
  /** Empty until the tenant's site is known */
  const linkTo = (entry: 'index' | 'reviewLogin') =>
    computed(() => (site.value && page.activityId ? buildPaperLink(site.value, entry, page.activityId) : ''))

  /** One that isn't known yet is asked for again. */
  function copyEntry(url: string, done: string, missing: string) {
    if (!url) void site.reload({ quiet: true })
    return copyText(url, done, missing)
  }

  const code = useShareLink()
  const entryLink = async (entry: 'index' | 'reviewLogin') =>
    buildPaperLink(await resolveSiteBase(page.at), entry, page.activityId)

  const showSubmitCode = () =>
    code.open(
      // A call that couldn't be read may well be there
      call.value === null
        ? {
            title: '作者在线投稿入口码',
            subtitle: '提示：尚未初始化征文配置，建议先前往「征文配置」完成初始化再正式对外分发',
            badge: '待初始化',
            hint: '预览入口链接 · 初始化并开放征文后作者即可扫码在线投稿',
          }
        : {
            title: '作者在线投稿入口码',
            subtitle: call.value?.title || page.name,
            badge: '投稿码',
            hint: '微信扫一扫直达论文在线投稿 · 长按保存可插入征文通知海报',
          },
      async () => {
        const url = await entryLink('index')
        const title = call.value?.title || `${page.name}学术征文`
        return {
          url,
          shareMessage: `【${title}】诚邀您在线投稿！\n点击链接或微信扫码进入投稿系统：\n${url}`,
        }
      },
      '获取投稿链接失败',
    )
  const showReviewCode = () =>
    code.open(
      {
        title: '盲审专家登录入口码',
        subtitle: page.name,
        badge: '审稿码',
        hint: '盲审专家微信扫码进入审稿台 · 长按可存图转发专家群',
      },
      async () => {
        const url = await entryLink('reviewLogin')
        const request = '尊敬的评审专家，请点击以下链接或微信扫码登录完成稿件评审：'
        const how = '（支持登记手机号+初始密码或短信验证码登录）'
        return { url, shareMessage: `【${page.name}盲审系统】${request}\n${url}\n${how}` }
      },
      '获取审稿链接失败',
    )

  // ---------- From one part to another ----------

  /** Papers that are to get reviewers, perhaps none: then only all of them at once can be dealt out */
  const assigning = shallowRef<{ papers: readonly Paper[]; reviewerIds: readonly string[] }>()
  const mailing = shallowRef<PaperMailing>()
  /** Addresses whose last mail may be out: no reply came, or only some of it failed. That outlasts the sheet */
  const mailsInDoubt = new Set<string>()

  const assign = (records: readonly Paper[], reviewerIds: readonly string[] = []) =>
    void (assigning.value = { papers: records, reviewerIds })
  const mailAuthors = (records: readonly Paper[]) => void (mailing.value = { audience: 'paper', records })
  /** `total`: of a list that has loaded in part */
  function mailReviewers(records: readonly PaperReviewer[], total?: number) {
    if (!records.length) return void toastWarning('暂无可通知的评审专家')
    mailing.value = { audience: 'reviewer', scene: 'PAPER_REVIEWER_ASSIGN', records, total }
  }

  function showPapersOf(reviewer: PaperReviewer, assignmentStatus: '' | 'completed' = '') {
    tab.value = 'submissions'
    papers.ofReviewer(reviewer, assignmentStatus)
  }

  return reactive({
    page,
    tab,
    call,
    config,
    stats,
    progress,
    reviewers,
    reviewerDesk,
    groups,
    papers,
    detail,
    form,
    review,
    marks: useReviewerMarks(page),
    canManage,
    /** May change the call's settings */
    canConfigure: computed(() => canManage.value || page.may('paper:call')),
    categories: computed(() => call.value?.categories ?? []),
    reload,
    reloadPapers,
    submitUrl: linkTo('index'),
    reviewUrl: linkTo('reviewLogin'),
    site,
    copyEntry,
    code,
    showSubmitCode,
    showReviewCode,
    assigning,
    assign,
    mailing,
    mailsInDoubt,
    mailAuthors,
    mailReviewers,
    showPapersOf,
  })
}

export type PaperPage = ReturnType<typeof createPaperPage>

export const { start: startPaperPage, use: usePaperPage } = sharedByPage(createPaperPage)
