/*
 * Presents two paged lists, the template library and the log of pushes, with filter.mode deciding
 * which is current. They belong to different accounts of the desk, so list and account switch
 * together. Changing the mode loads a list only if it has no rows and wasn't denied. Pushing is
 * left to useWxPush, which is given the log's reload.
 */
import { computed, reactive, watch } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { listTemplateMsgLogs } from '@/services/api/messages.ts'
import { listWxMsgTemplates, syncWxTemplates } from '@/services/api/wechat.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { isPermissionDeniedError, isRefusal } from '@/services/request.ts'
import { useInputs } from './inputs.ts'
import type { MessageDesk } from './messageDesk.ts'
import { useWxPush } from './useWxPush.ts'
import { toPushLog, toWxTemplate, type PushLog, type WxMsgTemplate } from './wxTemplates.ts'

/** An account's message templates, pushed to its followers, and what became of that. */
export function useWechat(desk: MessageDesk) {
  const filter = useInputs().wechat

  const library = usePagedList({
    question: () => ({ title: filter.title || undefined }),
    async load(range, question) {
      const { page } = await listWxMsgTemplates({ ...range, ...question }, desk.wechatAppid)
      return { ...page, list: page?.list?.map(toWxTemplate) }
    },
    // The template id stands in for entries that have no id of their own.
    key: ({ id, templateId }: WxMsgTemplate) => id || templateId,
  })

  const logs = usePagedList({
    question: () => ({ touser: filter.touser }),
    async load({ page: number, limit }, { touser }) {
      // A search asks for 50 rows whatever the usual limit, because the rows are sifted again
      // below and a small page could hold few matches.
      const query = { page: number, limit: touser ? 50 : limit, touser: touser || undefined }
      const { page } = await listTemplateMsgLogs(query, desk.appid)
      return { ...page, list: page?.list?.map(toPushLog) }
    },
    key: ({ id }: PushLog) => id,
    // True as soon as the local filter hides rows, as with 50 loaded and 3 matching. The return
    // type is written out because the function refers to logs inside its own initializer, where
    // TypeScript can't infer it.
    whole: (): boolean => shownLogs.value.length < logs.rows.length,
  })
  /** The server may take no notice of the recipient */
  const shownLogs = computed(() => {
    // Matches any part of the recipient regardless of case; an empty search is contained in every
    // text, so all rows show.
    const wanted = filter.touser.toLowerCase()
    return logs.rows.filter(({ touser }) => touser.toLowerCase().includes(wanted))
  })

  const list = computed(() => (filter.mode === 'library' ? library : logs))
  const account = computed(() => (filter.mode === 'library' ? desk.wechatAppid : desk.appid))
  const reload = () => (account.value ? list.value.reload() : undefined)
  // After a failure other than a denial a list without rows is tried again on the next opening.
  const open = () =>
    list.value.rows.length || isPermissionDeniedError(list.value.error) ? undefined : reload()
  watch(() => filter.mode, open)

  const sync = useAction(
    async () => {
      await syncWxTemplates(desk.wechatAppid)
      toastSuccess('已从微信同步最新模板')
    },
    { failed: '同步微信模板失败', reload: library.reload },
  )

  const push = useWxPush(desk, logs.reload)

  return reactive({
    filter,
    library,
    logs,
    shownLogs,
    list,
    account,
    open,
    reload,
    sync,
    push,
    limited: computed(() => isRefusal(library.error)),
    forbidden: computed(() => isPermissionDeniedError(logs.error)),
  })
}
