/*
 * Gets a ticket image from an upload or the library, has it recognized and merges the reading into
 * the open trip form. Upload and recognition both run through one wrapper that keeps the busy
 * flag, tells failures and ignores outdated replies. The form is passed as a getter because the
 * sheet may close while any of these steps waits.
 */
import { onBeforeUnmount, reactive, ref } from 'vue'
import { copyOf, touchedIn } from '@/components/formMerge.ts'
import { sayFailure } from '@/components/useAction.ts'
import { useLatest } from '@/components/useLatest.ts'
import { guestTripRecognizeImage } from '@/services/api/expertTrips.ts'
import { chooseAction, toastSuccess } from '@/services/feedback.ts'
import { chooseAndUpload } from '@/services/files.ts'
import { textOf } from '@/services/format/record.ts'
import { forceHttpsOss } from '@/services/images.ts'
import { toRecognizedTrip, type TripForm } from './trips.ts'
import { useDossier } from './useDossier.ts'

/** Fills a trip's form off its ticket. It belongs to the sheet: once that is closed, no reply counts any more. */
export function useTicketReader(form: () => TripForm | undefined) {
  const { page, library } = useDossier()
  const latest = useLatest()
  const busy = ref(false)
  const summary = ref('')
  onBeforeUnmount(latest.drop)

  // Gives undefined both for a failure, which has been told by then, and for no outcome at all; in
  // the latter case busy is left as it stands.
  async function busily<T>(job: () => Promise<T>, failed: string): Promise<T | undefined> {
    busy.value = true
    const outcome = await latest.run(job)
    if (!outcome) return undefined
    busy.value = false
    if ('value' in outcome) return outcome.value
    sayFailure(outcome.error, failed)
  }

  async function read(image: string) {
    form()!.image = image
    // Copied after the image is set, so that only what changes during recognition counts as typed.
    const before = copyOf({ ...form()! })
    const reply = await busily(() => guestTripRecognizeImage({ imageUrl: image }, page.at), '票据识图失败')
    if (!reply) return
    const reading = reply.trip ?? reply.result ?? {}
    const typed = touchedIn(before, { ...form()! })
    // Someone who types the trip's number while waiting keeps it; the reading fills just the
    // fields they left alone.
    for (const [name, value] of Object.entries(toRecognizedTrip(reading)))
      if (!typed.has(name as keyof TripForm)) Object.assign(form()!, { [name]: value })
    summary.value = textOf(reading.summary) || 'AI 已自动识别班次与站点信息，请核对后保存'
    toastSuccess('AI 识图成功，请核对表单')
  }

  async function upload() {
    const options = { mediaType: 'image', appidOverride: page.at } as const
    const stored = await busily(() => chooseAndUpload(options), '票据上传失败')
    return stored && forceHttpsOss(stored.url)
  }

  async function choose() {
    const source = await chooseAction({
      actions: [
        { label: '手机上传（相册 / 拍照）', icon: 'camera' },
        { label: '从云素材库选择图片', icon: 'folder' },
      ],
    })
    const title = '从云素材库选择行程票据图片'
    const image =
      source === 0 ? await upload() : source === 1 && (await library.pick({ title, acceptType: 'image' }))
    // Asked again because choosing takes time, and read relies on a form being there.
    if (image && form()) await read(image)
  }

  return reactive({ busy, summary, choose })
}
