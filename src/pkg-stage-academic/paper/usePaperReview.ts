/*
 * Carries decisions on papers to the server: one paper goes through a confirmed form with an
 * optional remark, the ticked ones through a choice and a question. The single path reads the
 * paper afresh before it writes, while the batch path reads the decided papers for its question,
 * to warn of changes. Status and poster writes share one lock and one reload, and a finished batch
 * clears the ticks. Acceptance letters are made apart from that lock, for papers that are still
 * accepted.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  batchUpdatePaperSubmissionStatus,
  batchUpdatePosterPublishStatus,
  batchUpdatePosterRecommend,
  regeneratePaperAcceptanceLetter,
  updatePaperSubmissionStatus,
} from '@/services/api/papers.ts'
import { copyText } from '@/services/clipboard.ts'
import { chooseAction, toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import { namesInQuestion } from '@/services/format/facts.ts'
import { textOf } from '@/services/format/record.ts'
import { UNSURE } from '@/services/lostReplies.ts'
import { isUnconfirmed } from '@/services/request.ts'
import {
  isPaperAccepted,
  isPoster,
  normalizePaperStatus,
  paperStatusActions,
  paperStatusLabel,
  somePapers,
  toPaper,
  type Paper,
  type PaperDecision,
} from './papers.ts'
import { readPaper } from './usePaperForm.ts'
import { readPapersIn } from './usePapers.ts'

interface ReviewDesk {
  page: PageState
  selection: { picked: Paper[]; names: string[]; ids: string[]; clear: () => void }
  reload: (how: { quiet: true }) => unknown
}

/**
 * A key here does two jobs: its text joins the batch question, and its mere presence makes that
 * question warn of papers which would be told a second time.
 */
const tellsAuthors: Partial<Record<PaperDecision, string>> = {
  accepted: '（将向作者触发录用通知与电子录用函）',
  rejected: '（将向作者发送未录用通知，高风险请谨慎确认）',
}

/**
 * Used both as the server query for decided papers and as the test in `decisionOn`; a state not
 * listed here counts as undecided in both.
 */
const decisions = ['accepted', 'published', 'rejected']
/** What its author was told, if anything */
const decisionOn = (paper?: Paper) => decisions.find((state) => state === normalizePaperStatus(paper?.status))

/** What becomes of papers: each decision reaches its authors. */
export function usePaperReview({ page, selection, reload }: ReviewDesk) {
  const lock = ref(false)
  // Spread into the remark form and both batch actions, so they share the lock that `decide`
  // checks and the page sees as `busy`.
  const write = { lock, reload }

  // ---------- One paper ----------

  const decision = shallowRef<{ paper: Paper; status: PaperDecision }>()
  /** The paper whose last decision got no reply: a state may be set again, and tells the author again */
  let lostId = ''

  const remark = useRecordForm({
    name: '审定意见',
    toForm: () => ({ text: '' }),
    // Relies on `decide` having set `decision` before the form opens. The question opens with
    // UNSURE only if this very paper is the one whose last reply was lost; a blank remark adds no
    // line.
    ask(): HostModalOptions {
      const { paper, status } = decision.value!
      const name = `「${paper.title || '该篇征文'}」`
      const label = paperStatusLabel(status)
      const text = remark.value!.text.trim()
      const question =
        status === 'accepted'
          ? `确定将${name}审定为【已录用】？系统将向作者发送录用通知。`
          : status === 'rejected'
            ? `确定驳回${name}？系统将向作者发送评审未通过通知。`
            : `确定将${name}流转为【${label}】？`
      return {
        title: `二次确认：${label}`,
        content: (paper.id === lostId ? UNSURE : '') + question + (text && `\n备注：${text}`),
        confirmText: `确认${label}`,
        tone: status === 'rejected' ? 'danger' : undefined,
      }
    },
    // The status is compared with the one the user saw, both normalized. If a paper was opened
    // undecided and a colleague has accepted it meanwhile, nothing is written.
    async save({ text }) {
      const { paper, status } = decision.value!
      const now = toPaper(await readPaper(page, paper.id))
      if (normalizePaperStatus(now.status) !== normalizePaperStatus(paper.status)) {
        // Keeps the fresh paper before throwing, so the next try compares with the current status;
        // with the old one it would be refused again and again.
        decision.value = { paper: now, status }
        throw new Outdated(`稿件状态已变为「${paperStatusLabel(now.status)}」，请核对后再操作`)
      }
      try {
        // A remark of blanks only is sent as undefined, not as an empty text.
        await updatePaperSubmissionStatus({ id: paper.id, status, remark: text.trim() || undefined }, page.at)
        lostId = ''
      } catch (error) {
        // Only a failure that leaves the outcome open marks the paper. A definite refusal clears
        // the mark, since the author can't have been told by it.
        lostId = isUnconfirmed(error) ? paper.id : ''
        // Passed on so that the success message below is skipped and the form learns of the
        // failure.
        throw error
      }
      toastSuccess(`已更新为${paperStatusLabel(status)}`)
    },
    failed: '状态更新失败',
    ...write,
  })
  // `decision` has to be set before the form opens, because `ask` and `save` read it without a
  // check. While a write holds the lock the call does nothing, so the paper under decision can't
  // be swapped.
  function decide(paper: Paper, status: PaperDecision) {
    if (lock.value) return
    decision.value = { paper, status }
    remark.open()
  }

  /** A list may be older than a colleague's decision: nobody who was rejected gets one. */
  async function letterOf({ id }: Paper) {
    const now = toPaper(await readPaper(page, id))
    if (!isPaperAccepted(now.status)) throw new Outdated('仅已录用稿件可生成电子录用函')
    const { acceptanceLetterUrl } = await regeneratePaperAcceptanceLetter(id, page.at)
    // If the reply brings no link, the one the paper already carried is used.
    return textOf(acceptanceLetterUrl) || now.acceptanceLetterUrl
  }
  const makeLetter = useAction(
    (paper: Paper) => copyText(letterOf(paper), '电子录用函链接已复制', '录用函生成完成，但未返回链接'),
    { failed: '生成录用函失败', reload },
  )

  // ---------- All that are ticked ----------

  const setStatus = useAction(
    async ({ code: status }: (typeof paperStatusActions)[number]) => {
      const { ids } = selection
      const change = { ids, status, remark: `移动端批量变更为${paperStatusLabel(status)}` }
      await batchUpdatePaperSubmissionStatus(change, page.at)
      toastSuccess(`已批量更新 ${ids.length} 篇稿件`)
      // Reached only after the write succeeded; a failed one leaves the ticks for another try.
      selection.clear()
    },
    {
      ...write,
      unsure: UNSURE,
      // Sorts the ticked papers by what the server says now. With "accepted" chosen, a paper that
      // is accepted by now lands in `again`, while one ticked as undecided and since rejected
      // lands in `changed`. Moves between two undecided states give no warning, as `decisionOn` is
      // undefined for both.
      async ask({ code, label }) {
        const { names, picked } = selection
        const decided = await readPapersIn(page, decisions)
        // A paper missing from the decided ones yields undefined, the same as undecided.
        const now = ({ id }: Paper) => decisionOn(decided.find((one) => one.id === id))
        const again = picked.filter((paper) => tellsAuthors[code] && now(paper) === code)
        // Papers already in `again` are left out, so none is named in both warnings.
        const changed = picked.filter((paper) => !again.includes(paper) && now(paper) !== decisionOn(paper))
        const warning =
          somePapers(again, '已是该状态，将再次通知作者') + somePapers(changed, '状态已被同事变更')
        const which = `已勾选的 ${names.length} 篇稿件${namesInQuestion(names, '篇')}`
        const change = `状态批量修改为【${paperStatusLabel(code)}】？${tellsAuthors[code] ?? ''}`
        return {
          title: `二次确认：批量${label}`,
          content: `确定将${which}${change}${warning}`,
          confirmText: `确认修改(${names.length}篇)`,
          tone: code === 'rejected' ? 'danger' : undefined,
        }
      },
      failed: '批量更新失败',
    },
  )
  // The sheet's index leads back to `paperStatusActions`, so both lists must keep the same order.
  // The original action is passed on, not the relabelled copy, because the question puts 批量 before
  // the label itself. Index 0 is a real choice, hence the comparison with null.
  async function chooseStatus() {
    const actions = paperStatusActions.map((action) => ({ ...action, label: `批量${action.label}` }))
    const chosen = await chooseAction({ actions })
    if (chosen !== null) await setStatus(paperStatusActions[chosen]!)
  }

  // Ticks may include papers that are no posters. With 10 ticked and 4 posters among them, labels,
  // question and write all deal with 4.
  const posters = () => selection.picked.filter(isPoster)

  // In each `verbs` the first entry switches on and the second off; `choosePosterChange` derives
  // the value sent from that position.
  const posterChanges = {
    publish: {
      verbs: ['发布', '下架'],
      send: (ids: string[], on: number) =>
        batchUpdatePosterPublishStatus({ ids, posterPublishStatus: on }, page.at),
      ask: (verb: string, count: number) => ({
        title: `批量${verb}壁报`,
        content: `确定批量${verb}已选中的 ${count} 篇壁报稿件？`,
        confirmText: `确认${verb}`,
      }),
      done: (verb: string, count: number) => `已批量${verb} ${count} 篇壁报`,
    },
    recommend: {
      verbs: ['设为推荐壁报', '取消推荐'],
      send: (ids: string[], on: number) => batchUpdatePosterRecommend({ ids, posterRecommend: on }, page.at),
      ask: (verb: string, count: number) => ({
        title: `批量${verb}`,
        content: `确定将已选中的 ${count} 篇壁报${verb}？`,
        confirmText: '确认执行',
      }),
      done: (verb: string, count: number) => `已批量${verb} ${count} 篇`,
    },
  }
  type PosterChange = keyof typeof posterChanges

  const changePosters = useAction(
    async (change: PosterChange, verb: string, on: number) => {
      const ids = posters().map(({ id }) => id)
      await posterChanges[change].send(ids, on)
      toastSuccess(posterChanges[change].done(verb, ids.length))
      // Drops all ticks, also those of papers that were no posters and stayed unchanged.
      selection.clear()
    },
    {
      ...write,
      ask: (change, verb) => posterChanges[change].ask(verb, posters().length),
      failed: '批量更新壁报失败',
    },
  )
  async function choosePosterChange(change: PosterChange) {
    const { verbs } = posterChanges[change]
    // The word 壁报 is taken out of the verb since the label appends it: 设为推荐壁报 becomes 批量设为推荐壁报,
    // not 壁报 twice. 发布 has none and stays as it is.
    const actions = verbs.map((verb) => ({
      label: `批量${verb.replace('壁报', '')}壁报（${posters().length} 篇）`,
    }))
    const chosen = await chooseAction({ actions })
    // Position 0 sends 1, position 1 sends 0.
    if (chosen !== null) await changePosters(change, verbs[chosen]!, chosen === 0 ? 1 : 0)
  }

  return reactive({
    busy: lock,
    decision,
    remark,
    decide,
    makeLetter,
    chooseStatus,
    posters: computed(posters),
    choosePosterChange,
  })
}
