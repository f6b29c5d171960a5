import { computed, reactive, ref } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { openPlacePush } from '@/services/api/live.ts'
import { toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import { addDays, formatDay } from '@/services/format/date.ts'
import { normalizeId } from '@/services/format/id.ts'
import { clampInt } from '@/services/format/number.ts'
import { textOf, type Row } from '@/services/format/record.ts'
import { readPlace } from '@/services/places.ts'
import type { LiveHall } from './liveHalls.ts'
import type { Halls } from './useHalls.ts'

/** New addresses for the encoder of one hall. */
export function usePush(halls: Halls) {
  const { page } = halls

  const hallId = ref('')
  const hall = computed(() => halls.all.find(({ id }) => id === hallId.value))
  const form = reactive({ liveType: 0, days: '7' })

  const days = computed(() => clampInt(form.days, 1, 365, 7))
  /** The end of its last day. No `computed`: the page stays open overnight */
  const expiry = () => `${addDays(formatDay(), days.value)} 23:59:59`.replaceAll('-', '/')

  /** Once new ones were asked for: those that hold now. The list still has the old ones, which feed nothing any more. */
  const current = useLoad(halls.readNow, () => hallId.value)
  const asked = ref(false)
  function showCurrent() {
    asked.value = true
    current.clear()
    void current.reload({ quiet: true })
    return halls.reload({ quiet: true })
  }

  /** As the backend has it, not as the list showed it: somebody may push already */
  let record: Row = {}
  async function question(): Promise<HostModalOptions | undefined> {
    record = await readPlace(hallId.value, page.at)
    if (!textOf(record.obsPushUrl) && !textOf(record.pushUrl)) return undefined
    const mode = form.liveType ? '超低延迟 ARTC' : '标准直播'
    const name = textOf(record.name) || '当前直播间'
    return {
      title: '确认刷新推流地址',
      content: `将以「${mode}」模式重新生成「${name}」推流密钥（有效期 ${days.value} 天），原串流密钥将立即失效，确认继续？`,
      confirmText: '确认刷新',
    }
  }

  const renew = useAction(
    async () => {
      const pushKey = textOf(record.pushKey)
      const request = {
        id: normalizeId(record.id),
        activityId: page.activityId,
        ...(pushKey && { pushKey }),
        liveType: form.liveType,
        pushExpiredTime: expiry(),
      }
      await openPlacePush(request, page.at)
      toastSuccess('推流地址与协议已更新')
    },
    { ask: question, failed: '生成推流地址失败，请重试', reload: showCurrent },
  )

  function open({ id, isUltra }: LiveHall) {
    hallId.value = id
    asked.value = false
    Object.assign(form, { liveType: isUltra ? 1 : 0, days: '7' })
  }

  return reactive({
    hall,
    form,
    days,
    expiry,
    asked,
    current,
    renew,
    open,
    close: () => void (hallId.value = ''),
  })
}

export type PushDesk = ReturnType<typeof usePush>
