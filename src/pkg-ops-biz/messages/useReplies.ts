/*
 * Lists the replies that recipients sent to an account, enriched by an AI where that works and
 * plain where it fails. The outcome of the first page decides which source the following pages
 * use. `analyse` asks for a fresh AI run through the flag `anew`, which is raised just while a
 * reload starts. `stats.standsIn` tells that plain replies stand in for a result that was asked
 * for.
 */
import { reactive, watch } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import {
  enrichSmsUpstreamReplies,
  handleSmsUpstreamReply,
  listSmsUpstreamReplies,
} from '@/services/api/messages.ts'
import { toastSuccess } from '@/services/feedback.ts'
import type { PageResult } from '@/services/request.ts'
import { useInputs } from './inputs.ts'
import { accountPages, type MessageDesk } from './messageDesk.ts'
import { normalizeUpstreamReply, type SmsUpstreamReply } from './replies.ts'

/** What recipients write back, with the people behind the numbers as far as an AI knows them. */
export function useReplies(desk: MessageDesk) {
  const filter = useInputs().replies
  /** The next first page asks the AI to read all of them anew */
  let anew = false

  const loadPlain = accountPages(desk, listSmsUpstreamReplies, normalizeUpstreamReply)
  async function loadEnriched(
    range: { page: number; limit: number },
    { intentType }: typeof filter,
  ): Promise<PageResult<SmsUpstreamReply>> {
    // Read before anything is awaited, while `analyse` still has the flag up. Later pages never
    // start a new run.
    const runAiAnalysis = anew && range.page === 1
    const body = { ...range, activityId: desk.page.activityId || undefined, appid: desk.appid, runAiAnalysis }
    const reply = await enrichSmsUpstreamReplies({ ...body, intentType: intentType || undefined }, desk.appid)
    // List and total may stand at the top of the reply or within `page`.
    return {
      list: (reply.list ?? reply.page?.list)?.map(normalizeUpstreamReply),
      totalCount: reply.totalCount ?? reply.page?.totalCount,
    }
  }

  /** Where the first page came from: the next ones come from there, too */
  let loadNext: Promise<typeof loadEnriched>
  const list = usePagedList({
    question: () => ({ ...filter }),
    async load(range, question): Promise<PageResult<SmsUpstreamReply> & { stats?: { standsIn: boolean } }> {
      // Waits for the first page if that is still loading, so that one list never mixes the two
      // sources.
      if (range.page > 1) return (await loadNext)(range, question)
      const first = loadEnriched(range, question)
      // Set at once, not after the answer, for a next page that is asked for early. Both outcomes
      // resolve to a loader, so this promise doesn't reject when the AI fails.
      loadNext = first.then(
        () => loadEnriched,
        () => (next) => loadPlain(next), // it can't be narrowed to an intent
      )
      // Falling back matters only if an AI run or an intent was asked for. Without either, the
      // plain list is as good an answer and isn't marked.
      const wanted = anew || question.intentType !== ''
      return first.then(
        (page) => ({ ...page, stats: { standsIn: false } }),
        async () => ({ ...(await loadPlain(range)), stats: { standsIn: wanted } }),
      )
    },
    key: ({ id }: SmsUpstreamReply) => id,
  })
  watch(filter, () => list.reload())

  const analyse = useAction(
    async () => {
      // The flag is up only for the call itself, so a later reload doesn't start another run. This
      // needs `reload` to call `load` before it returns; an `await` in between would lose the
      // flag.
      anew = true
      const loading = list.reload()
      anew = false
      // The plain list also loads successfully, so `standsIn` has to be checked before success is
      // claimed.
      if ((await loading) && !list.stats?.standsIn) toastSuccess('已完成参会人身份穿透与意图刷新')
    },
    { failed: '智能识别失败' },
  )

  const handle = useAction(
    async (reply: SmsUpstreamReply) => {
      // Toggles: the same action marks a reply as handled and opens it again. The row is replaced
      // by a copy once the service has accepted the change.
      const handled = !reply.handled
      await handleSmsUpstreamReply(reply.id, handled ? 1 : 0, desk.appid)
      list.replace({ ...reply, handled })
      toastSuccess(handled ? '已标记为已处理' : '已重新打开跟进')
    },
    { failed: '处理失败', recheck: list.reload, refused: list.reload },
  )

  return reactive({ filter, list, analyse, handle })
}
