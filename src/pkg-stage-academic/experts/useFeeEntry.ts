/*
 * Loads the link where experts check their fee together with the way they prove who they are, and
 * lets that way be changed. `load` holds both, and `setMode` writes the new mode into the same
 * value before the server has answered. The link straight to the signature is a load of its own,
 * so either can fail without the other.
 */
import { reactive } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { guestUpdateServiceFeeVerifyMode, type ServiceFeeVerifyMode } from '@/services/api/expertFees.ts'
import { guestCopyServiceFeeCheckLink, guestCopyServiceFeeEntryLink } from '@/services/api/expertNotices.ts'
import { quietly } from '@/services/api/options.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { extractShareLink } from './shareLink.ts'

interface VerifyMode {
  value: ServiceFeeVerifyMode
  label: string
  /** What experts are asked for */
  proof: string
}

export const feeVerifyModes: readonly VerifyMode[] = [
  { value: 'name', label: '仅姓名', proof: '受邀专家姓名' },
  { value: 'mobile', label: '仅手机号', proof: '预留手机号' },
  { value: 'name_mobile', label: '姓名+手机', proof: '姓名与预留手机号' },
]

/** Where all experts of a conference look at their fee and sign for it, and how they prove who they are. */
export function useFeeEntry(page: PageState) {
  const load = useLoad(
    async (activityId) => {
      const reply = await guestCopyServiceFeeCheckLink(activityId, page.at)
      // A mode that isn't in the list shows as the first one, 仅姓名.
      const mode = feeVerifyModes.find(({ value }) => value === reply.serviceFeeVerifyMode)
      return {
        link: extractShareLink(reply),
        mode: mode ?? feeVerifyModes[0]!,
      }
    },
    () => page.activityId,
  )

  /** A second way in: straight to the signature */
  const sign = useLoad(async () => {
    const link = extractShareLink(await guestCopyServiceFeeEntryLink(page.activityId, quietly(page.at)))
    // An empty link counts as a failure here, while `load` passes it on as an empty text.
    if (!link) throw new Error('未获取到有效链接')
    return link
  })

  const setMode = useAction(
    async (wanted: ServiceFeeVerifyMode) => {
      const before = load.value
      const mode = feeVerifyModes.find(({ value }) => value === wanted)!
      // Nothing is sent before the first load has finished, or when the mode is already the wanted
      // one.
      if (!before || mode === before.mode) return false
      // A new object, so that `before` keeps the old mode and can be put back if the call fails.
      load.value = { ...before, mode }
      try {
        await guestUpdateServiceFeeVerifyMode(page.activityId, wanted, page.at)
      } catch (error) {
        load.value = before
        // Thrown again so that `useAction` learns of the failure and the success message is
        // skipped.
        throw error
      }
      toastSuccess(`核验方式已更新为：${mode.proof}`)
    },
    { failed: '更新核验方式失败', recheck: load.reload, refused: load.reload },
  )

  return reactive({ load, sign, setMode })
}

export type FeeEntry = ReturnType<typeof useFeeEntry>
