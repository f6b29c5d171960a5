import { computed, reactive, ref, shallowRef, toRef, watch } from 'vue'
import { clashOf } from '@/components/formMerge.ts'
import { Outdated } from '@/components/useAction.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { getExceptionEvent, handleExceptionEvent, updateExceptionEvent } from '@/services/api/exceptions.ts'
import { toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { textOf, type Row } from '@/services/format/record.ts'
import { ApiError, isPermissionDeniedError } from '@/services/request.ts'
import type { WorkOrders } from './useWorkOrders.ts'
import {
  buildWorkOrderUpdate,
  exceptionLevelLabel,
  exceptionStatusLabel,
  isExceptionClosed,
  toHandling,
  type ExceptionWorkOrder,
} from './workOrders.ts'

/** A record as it is now. `full`: the user may write the whole of it, so reopen it and change its level. */
interface Current {
  record: Row
  full: boolean
}

function changeSince(before: Current, now: Current): string {
  const [was, is] = [before, now].map(({ record }) => textOf(record.status))
  if (was !== is) return `工单状态已变为「${exceptionStatusLabel(is!)}」`
  return before.full === now.full ? '' : '处置权限已变化'
}

/** The record says already what was typed: the reply was lost, nothing else. */
const isHandled = (
  { record, full }: Current,
  { status, level, handleResult }: ReturnType<typeof toHandling>,
) =>
  textOf(record.status) === status &&
  textOf(record.handleResult) === handleResult.trim() &&
  (!full || textOf(record.level) === level)

/** Takes down what was done about a work order. */
export function useHandling(orders: WorkOrders) {
  const { page } = orders
  const order = shallowRef<ExceptionWorkOrder>()

  /** Undefined: it isn't for this user. */
  async function readWhole(id: string): Promise<Row | undefined> {
    try {
      const { event, msg = '' } = await getExceptionEvent(id, page.at)
      if (!event) throw new ApiError(msg, { kind: 'server', read: true })
      return event
    } catch (error) {
      if (isPermissionDeniedError(error)) return undefined
      throw error
    }
  }

  async function load(id: string): Promise<Current> {
    const whole = orders.may.update ? await readWhole(id) : undefined
    if (whole) return { record: whole, full: true }
    const rows = await orders.findByTitle(order.value!.title)
    const listed = rows.find((row) => normalizeId(row.id) === id)
    // Not every backend finds a title by all its signs
    return { record: listed ?? (order.value as Row), full: false }
  }

  /** The record that the user was asked about */
  let agreed: Current
  /** What was sent last got no reply */
  const lost = ref(false)

  function finish() {
    orders.openedId = ''
    toastSuccess('处置结果已保存')
  }

  const form = useRecordForm({
    name: '处置',
    load,
    toForm: (current?: Current) => toHandling(current!.record, order.value!.status),
    wrong: ({ handleResult }) => (handleResult.trim() ? '' : '请填写处置结果'),
    clash({ handleResult }, ...sent) {
      if (changeSince(...sent)) return '' // weighs more, and is said below
      const [seen, now] = sent.map(({ record }) => textOf(record.handleResult))
      return clashOf('处置结果', handleResult.trim(), seen!, now!)
    },
    ask(): HostModalOptions {
      const change = form.value!
      agreed = form.sent!
      const { title } = order.value!
      const isMoved = agreed.full && change.level !== (textOf(agreed.record.level) || 'normal')
      const moved = isMoved ? `并将等级调整为「${exceptionLevelLabel(change.level)}」` : ''
      return {
        title: '保存工单处置',
        content: `确认将工单「${title}」更新为「${exceptionStatusLabel(change.status)}」${moved}？`,
        confirmText: '确认保存',
      }
    },
    async save(change, current) {
      if (isHandled(current!, change)) return finish()
      const { record, full } = current!
      const { status, handleResult } = change
      const fault = changeSince(agreed, current!)
      if (fault) throw new Outdated(`${fault}，请核对后再操作`)
      if (full) await updateExceptionEvent(buildWorkOrderUpdate(record, change), page.at)
      else await handleExceptionEvent({ id: form.id, status, handleResult: handleResult.trim() }, page.at)
      finish()
    },
    failed: '保存失败',
    lost,
    lock: toRef(orders, 'busy'),
    reload: orders.list.reload,
  })

  watch(
    () => form.sent,
    (now) => {
      if (!lost.value || orders.busy || !now || !isHandled(now, form.value!)) return
      form.close()
      finish()
    },
  )

  function open(wanted: ExceptionWorkOrder) {
    lost.value = false
    orders.openedId = ''
    order.value = wanted
    form.open(wanted.id)
  }

  return reactive({
    order,
    form,
    open,
    /** Closed, and only who may write the whole record reopens it */
    refused: computed(() => {
      const status = textOf(form.sent?.record.status)
      return !form.sent?.full && isExceptionClosed(status)
        ? `工单${exceptionStatusLabel(status)}，当前账号无权重开或更新`
        : ''
    }),
  })
}

export type Handling = ReturnType<typeof useHandling>
