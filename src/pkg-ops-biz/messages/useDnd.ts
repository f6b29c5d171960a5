/*
 * Manages the numbers that are blocked from an account's messages. The list is filtered by number
 * and status; a form adds pasted numbers, and entries can be restored or blocked again. These
 * three actions are given one lock and the same reload of the list. The form is registered as a
 * draft while it holds numbers that haven't been added.
 */
import { computed, reactive, ref, watch } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useDraft } from '@/components/useDraft.ts'
import { useLoad } from '@/components/useLoad.ts'
import { addSmsDnd, listSmsDnd, restoreSmsDnd } from '@/services/api/messages.ts'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { isOne, textOf, textsOf, type Row } from '@/services/format/record.ts'
import type { MessageDesk } from './messageDesk.ts'
import { parseRecipientMobiles } from './smsTexts.ts'

export const dndStates = [
  { value: '', label: '全部记录' },
  { value: '1', label: '拦截生效中' },
  { value: '0', label: '已恢复接收' },
]

const sources: Record<string, string> = {
  up_td: '上行 TD 自动拦截',
  manual: '管理员手工加入',
  failure_diagnose: '失败诊断拦截',
  hard_bounce: '空号/拒收拦截',
}
/**
 * A code that isn't listed is shown as it came, in lower case; without a code the system is named
 * as the source.
 */
function smsDndSourceLabel(source: unknown) {
  const code = textOf(source).toLowerCase()
  return sources[code] ?? (code || '系统拦截')
}

/**
 * Gaps in a row have defaults: no source counts as added by hand, no status as blocking, and
 * without an update time the creation time is shown.
 */
const toEntry = (row: Row) => ({
  ...textsOf(row, 'mobile', 'reason'),
  id: normalizeId(row.id),
  source: smsDndSourceLabel(row.source ?? 'manual'),
  blocks: isOne(row.status ?? 1),
  time: textOf(row.updateTime) || textOf(row.createTime),
})
type DndEntry = ReturnType<typeof toEntry>

/** Numbers that get no messages from the account, whoever sends them. */
export function useDnd(desk: MessageDesk) {
  const opened = ref(false)
  const filter = reactive({ mobile: '', status: '1' })
  const list = useLoad(
    async (query) => {
      // The rows may come as `list` or as `data`; with neither, the list is empty.
      const { list: rows, data } = await listSmsDnd(query, desk.appid)
      return (rows ?? data ?? []).map(toEntry)
    },
    () => ({ mobile: filter.mobile.trim() || undefined, status: filter.status || undefined }),
  )
  // Watches the status alone. A number typed into the filter has no effect until the next reload.
  watch(
    () => filter.status,
    () => list.reload(),
  )
  function open() {
    opened.value = true
    void list.reload()
  }

  const form = reactive({ mobiles: '', reason: '' })
  useDraft(() => form.mobiles.trim() !== '', {
    title: '放弃未加入的免打扰号码',
    content: '已填写的手机号还没有加入。',
  })
  const lock = ref(false)
  const after = { lock, reload: list.reload }

  const add = useAction(
    async () => {
      const { valid, invalidCount } = parseRecipientMobiles(form.mobiles)
      // Stops before the request, so the form keeps what was typed. The warning tells an empty
      // input from one in which nothing is a mobile number.
      if (!valid.length) {
        toastWarning(invalidCount ? '未识别到有效的 11 位中国大陆手机号' : '请输入至少 1 个 11 位手机号')
        return false
      }
      const reason = form.reason.trim() || '管理员手动加入免打扰'
      const { added } = await addSmsDnd({ mobiles: valid, source: 'manual', reason }, desk.appid)
      // Emptied only after the service has answered, so that a failed request doesn't cost the
      // user the pasted numbers.
      Object.assign(form, { mobiles: '', reason: '' })
      // The service's own count goes first, and `??` keeps a 0. If 5 numbers are sent and it
      // reports 3, the toast says 3.
      const count = added ?? valid.length
      toastSuccess(
        invalidCount
          ? `已加入 ${count} 个号码（忽略 ${invalidCount} 条无效）`
          : `已将 ${count} 个号码加入免打扰`,
      )
    },
    { ...after, failed: '加入免打扰失败' },
  )

  const restore = useAction(
    async ({ id, mobile }: DndEntry) => {
      // An entry without an id is still identified by its number.
      await restoreSmsDnd({ id: id || undefined, mobile }, desk.appid)
      toastSuccess('已恢复接收')
    },
    {
      ask: ({ mobile }) => ({
        title: '确认恢复短信接收',
        content: `确定将手机号 ${mobile} 从 DND 退订黑名单中移除并恢复接收会务短信吗？`,
        confirmText: '确认恢复',
      }),
      ...after,
      failed: '恢复接收失败',
    },
  )

  const blockAgain = useAction(
    async ({ mobile }: DndEntry) => {
      // Sends one `mobile`, where the form sends a list as `mobiles`.
      await addSmsDnd({ mobile, source: 'manual', reason: '管理员重新加入免打扰' }, desk.appid)
      toastSuccess('已重新拦截')
    },
    { ...after, failed: '重新拦截失败' },
  )

  // `blocking` counts within the loaded rows, so it depends on the filter, and it's undefined
  // until there is a list.
  return reactive({
    opened,
    open,
    filter,
    list,
    form,
    add,
    restore,
    blockAgain,
    busy: lock,
    blocking: computed(() => list.value?.filter(({ blocks }) => blocks).length),
  })
}
