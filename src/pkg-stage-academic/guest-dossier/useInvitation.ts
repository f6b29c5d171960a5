/*
 * Changes two kinds of invitation from the dossier page: the expert's own letter, which is saved
 * at once, and the conference's electronic one, which is edited in a form. Both take their page,
 * id and `busy` lock from the shared dossier. After a change the letter reloads the whole dossier,
 * the form only the dossier's settings. `replace` serves both sources of a letter, a fresh upload
 * and a pick from the library.
 */
import { reactive, ref, toRef } from 'vue'
import { sayFailure, useAction } from '@/components/useAction.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { changeActivityConfig, readActivityConfig } from '@/services/activityConfig.ts'
import { updateGuestInvitationUrl } from '@/services/api/experts.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { chooseAndUpload } from '@/services/files.ts'
import { forceHttpsOss } from '@/services/images.ts'
import { invitationChange, toInvitationConfig } from './invitation.ts'
import { useDossier } from './useDossier.ts'

/** The expert's own letter of invitation, and the electronic one that all experts see. */
export function useInvitation() {
  const dossier = useDossier()
  const { page, id, library } = dossier
  const lock = toRef(dossier, 'busy')
  const uploading = ref(false)

  // A failed upload is reported here and not thrown on: the result is then undefined, so callers
  // have to check it before use. `uploading` is reset either way.
  async function upload(extensions: string[], failed: string) {
    uploading.value = true
    const stored = await chooseAndUpload({ extensions, appidOverride: page.at })
      .catch((error: unknown) => void sayFailure(error, failed))
      .finally(() => (uploading.value = false))
    return stored && { url: forceHttpsOss(stored.url), name: stored.fileName }
  }

  // Shared by `replace` and `clear`, so both hold the same lock and refresh the same dossier.
  const letter = { failed: '更新专属邀请函失败', lock, reload: dossier.reload }
  const saveLetter = (url: string) =>
    updateGuestInvitationUrl({ id, activityId: page.activityId }, url, page.at)

  /** Uploaded or taken from the library, then kept: one action, so that another write can't come between. */
  const replace = useAction(async (chosen?: string) => {
    const letters = ['pdf', 'jpg', 'jpeg', 'png']
    // An address handed in skips the upload; only null or undefined opens the file chooser.
    const url = chosen ?? (await upload(letters, '专属邀请函上传失败'))?.url
    // Stops before saving when there is no address, else the present letter would be overwritten
    // with nothing and success announced.
    if (!url) return false
    await saveLetter(url)
    toastSuccess('专属邀请函已保存并即时生效')
  }, letter)

  // The library is open before `replace` begins; leaving it without a choice starts no action at
  // all.
  async function replaceFromLibrary() {
    const title = '从云素材库选择专属邀请函 (PDF / 图片)'
    const chosen = await library.pick({ title, acceptType: 'all' })
    if (chosen) await replace(chosen)
  }

  const clear = useAction(
    async () => {
      await saveLetter('')
      toastSuccess('专属邀请函已清除')
    },
    {
      ...letter,
      // Asked as a function, so the name is read when the question is put and not when the page is
      // set up.
      ask: () => ({
        title: '清除单人专属邀请函',
        content: `确认清除「${dossier.name || '该专家'}」的专属邀请函吗？清除后专家端将回退展示会议通用电子邀请函。`,
        confirmText: '确认清除',
        tone: 'danger',
      }),
    },
  )

  const settings = useRecordForm({
    name: '邀请函配置',
    // Reads the configuration itself instead of taking `dossier.settings`, which was loaded for
    // display.
    load: () => readActivityConfig(page.activityId, page.at),
    toForm: toInvitationConfig,
    together: [['invitationFileUrl', 'invitationFileName']],
    async save(form) {
      // `invitationChange` settles the file name before sending: without a file the name goes too,
      // and a file without a name gets one from its address.
      await changeActivityConfig(page.activityId, invitationChange(form), page.at)
      toastSuccess('电子邀请函配置已保存生效')
    },
    lock,
    reload: dossier.settings.reload,
  })

  return reactive({ uploading, upload, replace, replaceFromLibrary, clear, settings })
}

export type Invitation = ReturnType<typeof useInvitation>
