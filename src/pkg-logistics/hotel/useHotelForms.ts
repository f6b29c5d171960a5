/*
 * Runs two record forms for the hotels of a conference. One adds a hotel, either bound from the
 * paged library or created from typed fields; the other edits the settings of a hotel that is
 * already there. Both share the desk's lock and a reload that covers the hotel list as well as the
 * desk. Adding has to start with add(), which notes the hotels known so far, because find() tells
 * the new one by that note. Either form can take its place from the map through locate().
 */
import { reactive, ref, shallowRef } from 'vue'
import { pagesOf } from '@/components/pagesOf.ts'
import { Outdated } from '@/components/useAction.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { pickPosition } from '@/platform/position.ts'
import {
  findHotelActivitiesByActivity,
  getHotelActivity,
  listHotelActivityOptions,
  quickCreateAndBindHotelActivity,
  quickUpdateHotelLocation,
  saveHotelActivity,
  updateHotelActivity,
} from '@/services/api/hotels.ts'
import { quietly } from '@/services/api/options.ts'
import { showHostToast, toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { toHotel, type Hotel } from '../lodging/hotelRecords.ts'
import type { HotelDesk } from './hotelDesk.ts'
import {
  changedPlace,
  changedSettings,
  newQuickHotel,
  quickHotel,
  toHotelSettings,
  toLibraryHotel,
  type LibraryHotel,
} from './hotelForm.ts'

/** A point on the map, and what is known of it. */
async function locate() {
  // A failed pick and an empty one end alike, with a hint to type the place by hand and undefined
  // for the caller, who must test for it.
  const place = await pickPosition().catch(() => undefined)
  if (!place) return void showHostToast('可手动输入地址和经纬度')
  toastSuccess('已获取地图坐标')
  // A place with a name but no address uses the name for both; with neither, both are ''. An
  // address that is present but empty stays empty.
  const { longitude, latitude, name = '', address = name } = place
  return { longitude: String(longitude), latitude: String(latitude), name, address }
}

/** Hotels come into the conference, out of the library or as new ones, and are offered as their settings say. */
export function useHotelForms({ page, hotels, lock, reload: reloadDesk }: HotelDesk) {
  // The desk's own reload doesn't fetch the hotel list, so it is asked for here too.
  const reload = () => Promise.all([hotels.list.reload({ quiet: true }), reloadDesk()])

  // ---------- One more ----------

  const source = ref<'quick' | 'library'>('quick')
  const keyword = ref('')
  const library = usePagedList({
    question: () => ({ name: keyword.value.trim() }),
    load: pagesOf(page, listHotelActivityOptions, toLibraryHotel),
    key: ({ id }: LibraryHotel) => id,
    limit: 50,
  })
  /** The one that was tapped; it stays through a search */
  const chosen = shallowRef<LibraryHotel>()
  /** The hotels before the new one */
  let known: Hotel[] = []

  const adding = useRecordForm({
    name: '合作酒店',
    toForm: newQuickHotel,
    // An empty answer means that nothing is wrong. The library way needs a tapped hotel and
    // ignores the name; the quick way needs a name that isn't blank.
    wrong({ name }) {
      if (source.value === 'library') return chosen.value ? '' : '请先点选一家酒店'
      return name.trim() ? '' : '请填写酒店名称'
    },
    async save(form) {
      const { activityId, at } = page
      if (source.value === 'library') {
        // The `!` rests on wrong(), which objects to a library save with nothing chosen.
        await saveHotelActivity({ activityId, hotelId: chosen.value!.id, status: 1, orderBy: 0 }, at)
        return toastSuccess('已关联合作酒店')
      }
      // Spreading an empty page.at adds no key, so appid is in the body only when there is one.
      await quickCreateAndBindHotelActivity({ activityId, ...(at && { appid: at }), ...quickHotel(form) }, at)
      toastSuccess('酒店已创建并绑定')
    },
    // Finds the new hotel by elimination. With ids 1 and 2 known and 1, 2 and 3 in the reply, only
    // 3 is left, and it must still match the tapped library hotel or the typed name. Dropping the
    // known ones first keeps an older hotel of the same name from being taken for the new one.
    // Without a match the answer is undefined.
    async find({ name }) {
      const reply = await findHotelActivitiesByActivity(page.activityId, page.at)
      const now = (reply.result ?? reply.list ?? reply.data ?? []).map(toHotel)
      const found = now
        .filter(({ id }) => !known.some((hotel) => hotel.id === id))
        .find((hotel) =>
          source.value === 'library' ? hotel.hotelId === chosen.value?.id : hotel.name === name.trim(),
        )
      return found?.id
    },
    reload,
    lock,
  })
  // The list must be noted before anything is saved, or the new hotel would count as known. The
  // choice is cleared so that a hotel tapped in an earlier round isn't bound in this one.
  function add() {
    known = hotels.list.value ?? []
    source.value = 'quick'
    chosen.value = undefined
    adding.open()
  }
  // Switching to the library fetches it each time; switching back to the quick way loads nothing.
  function choose(from: typeof source.value) {
    source.value = from
    if (from === 'library') void library.reload()
  }

  async function locateNew() {
    const place = await locate()
    // Read after the map has closed, since the form may have gone while the user was picking; then
    // nothing is written.
    const form = adding.value
    if (!place || !form) return
    // `point` keeps the two coordinates, which overwrite those in the form. A found address
    // overwrites too, but an empty one leaves the typed address alone. The found name only fills a
    // blank.
    const { name, address, ...point } = place
    Object.assign(form, point, address && { address })
    form.name = form.name.trim() || name
  }

  // ---------- How one is offered ----------

  const settings = useRecordForm({
    name: '酒店配置',
    async load(id) {
      const reply = await getHotelActivity(id, page.at)
      return reply.hotelActivity ?? reply.data
    },
    toForm: toHotelSettings,
    together: [['isInvoice', 'invoiceTypes', 'invoiceContents']],
    // Two writes in a fixed order: the settings, then the place. A failure of the first passes
    // through as it is and the place is not sent. A failure of the second becomes Outdated,
    // because by then the settings are stored and the form no longer matches what it was loaded
    // from.
    async save(form, sent = {}, touched) {
      const { activityId, at } = page
      await updateHotelActivity({ ...changedSettings(form, sent, touched), activityId }, at)
      const [id, hotelId] = [normalizeId(sent.id), normalizeId(sent.hotelId)]
      // hotelId is left out when it normalizes to nothing.
      const place = { id, ...(hotelId && { hotelId }), ...changedPlace(form) }
      await quickUpdateHotelLocation(place, quietly(at)).catch(() => {
        throw new Outdated('配置已保存，但位置与导航图可能未保存，请核对后重试')
      })
      toastSuccess('合作酒店配置已保存')
    },
    reload,
    failed: '保存酒店配置失败',
    lock,
  })
  // The coordinates are replaced by each pick, but a typed address is kept and only a blank one
  // filled, unlike in locateNew.
  async function locateHotel() {
    const place = await locate()
    const form = settings.value
    if (!place || !form) return
    Object.assign(form, { hotelLongitude: place.longitude, hotelLatitude: place.latitude })
    form.address = form.address.trim() ? form.address : place.address
  }

  return reactive({
    adding,
    add,
    source,
    choose,
    keyword,
    library,
    chosen,
    locateNew,
    settings,
    locateHotel,
  })
}
