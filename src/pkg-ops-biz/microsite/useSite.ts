import { computed, reactive } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useTurns } from '@/components/useTurns.ts'
import { getActivity, updateActivityQuickConfig } from '@/services/api/activities.ts'
import { isOne, type Row } from '@/services/format/record.ts'
import { isUnconfirmed } from '@/services/request.ts'
import { hotelAccessModesOf } from './siteSettings.ts'

/** The conference's record. Each control of the microsite writes its own fields of it, at once. */
export function useSite(page: PageState) {
  async function read() {
    const { activity, data, forceHotelNeedApply, hotelAccessModeOptions } = await getActivity(
      page.activityId,
      page.at,
    )
    const record = activity ?? data
    if (!record) throw new Error('会议不存在或已删除')
    return {
      record,
      needsApply: isOne(forceHotelNeedApply),
      hotelAccessModes: hotelAccessModesOf(hotelAccessModeOptions),
    }
  }
  const loaded = useLoad(read)
  const reload = () => loaded.reload({ quiet: true })

  /** Shown before the server has them */
  const ahead = reactive<Row>({})
  const record = computed((): Row => ({ ...loaded.value?.record, ...ahead }))

  function keep(fields: Row) {
    const { value, reloading } = loaded
    if (value) loaded.value = { ...value, record: { ...value.record, ...fields } }
    if (reloading) void reload() // it may have been answered before
  }

  const save = (fields: Row) => updateActivityQuickConfig({ id: page.activityId, ...fields }, page.at)

  /** Shows at once, and turns back when it is refused. */
  async function set(fields: Row, send: () => Promise<unknown> = () => save(fields)) {
    Object.assign(ahead, fields)
    try {
      await send()
      keep(fields)
    } catch (error) {
      if (isUnconfirmed(error)) keep(fields) // perhaps it was done: whoever asks again will know
      throw error
    } finally {
      for (const name of Object.keys(fields)) delete ahead[name]
    }
  }

  const turns = useTurns()
  /** Changes what colleagues change, too: over the record as it is now. Nothing is sent when that can't be read. */
  const change = (send: (now: Row) => Promise<unknown>) =>
    turns.take(async () => void (await send((await read()).record)))

  return reactive({ loaded, record, read, reload, save, set, change })
}

export type Site = ReturnType<typeof useSite>
