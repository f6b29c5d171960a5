import { reactive, ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { getPhotoLiveConfig, savePhotoLiveConfig } from '@/services/api/photos.ts'
import { toastSuccess } from '@/services/feedback.ts'
import type { Row } from '@/services/format/record.ts'
import {
  faceFault,
  facePayload,
  toFaceForm,
  toPhotoLiveConfig,
  toPhotoLiveConfigForm,
  validatePhotoLiveConfig,
} from './albumConfig.ts'

/** The album's settings: all of them, and those of the face search alone. Each save sends the whole record. */
export function useAlbumConfig(page: PageState, reload: () => unknown) {
  async function load(activityId: string) {
    const { config, data } = await getPhotoLiveConfig(activityId, page.at)
    return config ?? data
  }
  const save = (record: Row) => savePhotoLiveConfig({ ...record, activityId: page.activityId }, page.at)
  const shared = { load, reload, lock: ref(false) }

  const all = useRecordForm({
    name: '直播间设置',
    ...shared,
    toForm: toPhotoLiveConfigForm,
    wrong: validatePhotoLiveConfig,
    async save(form, sent) {
      await save(toPhotoLiveConfig(sent!, form))
      toastSuccess('直播间设置已保存')
    },
  })

  // An old logo elsewhere mustn't keep the search on
  const faces = useRecordForm({
    name: 'AI 找图设置',
    ...shared,
    toForm: toFaceForm,
    wrong: faceFault,
    stays: true,
    async save(form, sent) {
      await save({ ...sent!, ...facePayload(form) })
      toastSuccess('AI 找图设置已保存')
    },
  })

  /** Without a conference there is nothing to set up: a form without an id would be a new one. */
  const opening = (form: typeof all | typeof faces) => () => {
    if (page.activityId) form.open(page.activityId)
  }
  return reactive({ all, faces, open: opening(all), openFaces: opening(faces) })
}
