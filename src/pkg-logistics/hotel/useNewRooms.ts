/*
 * Adds room numbers in bulk to one room type of one hotel. Choosing a hotel loads its room types,
 * and each newly loaded list selects its first type, so the form always saves to a type of the
 * hotel on show. The typed text is parsed in the same way for the check, the preview and the save.
 */
import { computed, reactive, ref, watch } from 'vue'
import { useLoad } from '@/components/useLoad.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { saveHotelRoomNumbers } from '@/services/api/hotelRooms.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { parseRoomNumbers } from '../lodging/hotelRooms.ts'
import { readRoomTypes } from '../lodging/readRoomTypes.ts'
import type { HotelDesk } from './hotelDesk.ts'

/** The backend takes no more at once */
const MOST = 200

/** Room numbers of one type, typed as lists and ranges. */
export function useNewRooms({ page, hotels, lock, reload }: HotelDesk) {
  const hotelId = ref('')
  const typeId = ref('')
  const types = useLoad(
    (hotelActivityId) => readRoomTypes(page, hotelActivityId),
    () => hotelId.value,
  )
  watch(hotelId, () => types.reload())
  // A type of the previous hotel must not survive the change. With an empty or missing list the id
  // becomes blank, and the form then refuses to save.
  watch(
    () => types.value,
    (known) => (typeId.value = known?.[0]?.id ?? ''),
  )

  const form = useRecordForm({
    name: '房号',
    toForm: () => ({ text: '', skipExisting: true }),
    wrong({ text }) {
      if (!typeId.value) return '请选择归属房型'
      return parseRoomNumbers(text).length ? '' : '请输入至少一个有效房号'
    },
    async save({ text, skipExisting }) {
      // The same cut as in the preview: of 230 parsed numbers 200 are sent, and 30 are shown as
      // left out.
      const numbers = parseRoomNumbers(text).slice(0, MOST)
      const rooms = { hotelActivityRoomId: typeId.value, number: numbers.join(','), skipExisting }
      await saveHotelRoomNumbers(rooms, page.at)
      toastSuccess(`已批量录入 ${numbers.length} 个房号`)
    },
    reload,
    lock,
    failed: '录入房号失败',
  })

  const typed = computed(() => parseRoomNumbers(form.value?.text ?? ''))
  function open() {
    // Without a hotel chosen on the page the first option is taken, or none if there are no
    // options.
    const wanted = hotels.id || (hotels.options[0]?.value ?? '')
    // Setting the same id again wouldn't trigger the watcher, so the types are reloaded by hand in
    // that case.
    if (hotelId.value === wanted) void types.reload()
    hotelId.value = wanted
    form.open()
  }
  return reactive({
    hotelId,
    typeId,
    types,
    form,
    open,
    numbers: computed(() => typed.value.slice(0, MOST)),
    leftOut: computed(() => Math.max(0, typed.value.length - MOST)),
  })
}
