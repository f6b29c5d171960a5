/*
 * Provides the actions behind the microsite's switches, countdown, room access, splash poster and
 * AI ball. Each writes through site.set, which shows the change before the answer and withdraws it
 * on refusal, and then confirms with a toast. Where nothing needs writing, or no poster was
 * picked, the action returns false and skips the confirmation. The two poster actions share a lock
 * and the way they write the poster.
 */
import { ref, watch } from 'vue'
import type { LibraryPick } from '@/components/media/useLibraryPick.ts'
import { useAction } from '@/components/useAction.ts'
import { toastInfo, toastSuccess, toastWarning } from '@/services/feedback.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { textOf } from '@/services/format/record.ts'
import { forceHttpsOss } from '@/services/images.ts'
import { bannersOf, micrositeSwitches, splashSecondsOf, withAiBall } from './siteSettings.ts'
import type { Site } from './useSite.ts'

/** Switches and choices of the microsite: each is live with the tap, and turns back only when it was refused. */
export function useSiteSettings(site: Site, library: LibraryPick) {
  // Reloads the site both when the outcome is unclear and when it was refused, so the controls end
  // up showing the server's state.
  const restoring = (failed: string) => ({ failed, cut: 36, recheck: site.reload, refused: site.reload })

  const switches = micrositeSwitches.map(({ key, label, note }) => {
    const turn = async (on: number) => {
      await site.set({ [key]: on })
      toastSuccess('设置已生效')
    }
    return { key, label, note, turn: useAction(turn, restoring('更新失败，开关已恢复原状态')) }
  })

  const setCountdown = useAction(async (countdownTemplateId: number) => {
    await site.set({ countdownTemplateId })
    toastSuccess('倒计时样式已更新')
  }, restoring('更新失败，已恢复原样式'))

  const setHotelAccess = useAction(async (hotelNeedApply: number) => {
    // Stops before any write, so the forced rule isn't even briefly shown as lifted.
    if (site.loaded.value?.needsApply && hotelNeedApply === 0) {
      toastWarning('当前主体已强制开启订房需报名，不支持切为无需报名', 2400)
      return false
    }
    // An absent field counts as 0, so choosing 0 then sends nothing.
    if (hotelNeedApply === toNumberOr(site.record.hotelNeedApply, 0)) return false
    await site.set({ hotelNeedApply })
    toastSuccess('订房准入规则已生效')
  }, restoring('更新失败，已恢复原规则'))

  /** The poster that was shown last: switched on again, it's there */
  const lastPoster = ref('')
  // Switching off empties the field, but the empty text is ignored here and the former address
  // stays. Running at once also catches a poster that is already set.
  watch(
    () => textOf(site.record.ad),
    (ad) => (lastPoster.value = ad || lastPoster.value),
    { immediate: true },
  )
  const pickPoster = async () =>
    forceHttpsOss(await library.pick({ title: '选择首页开屏海报图', acceptType: 'image' }))

  const splash = restoring('开屏海报更新失败，已回滚')
  // Shared by both poster actions, which write the same field and may wait for the library in
  // between.
  const lock = ref(false)
  const showPoster = async (ad: string) => {
    // The seconds go along with the poster, so a record without them gets 3.
    await site.set({ ad, adTime: splashSecondsOf(site.record) })
    toastSuccess('开屏海报已开启')
  }
  const turnSplash = useAction(
    async (on: boolean) => {
      if (!on) {
        await site.set({ ad: '' })
        return toastSuccess('开屏海报已关闭')
      }
      // Prefers the last poster, then the first banner; the library opens only when there is
      // neither.
      const known = lastPoster.value || bannersOf(site.record)[0]
      if (!known) toastInfo('请先从素材库选择一张开屏海报图')
      const poster = known || (await pickPoster())
      if (!poster) return false
      await showPoster(poster)
    },
    { ...splash, lock },
  )
  const changePoster = useAction(
    async () => {
      const poster = await pickPoster()
      if (!poster) return false
      await showPoster(poster)
    },
    { ...splash, lock },
  )

  const turnAiBall = useAction(async (on: boolean) => {
    // The ball's settings are one text, so a write replaces the whole of it. The record on screen
    // serves for showing the change, while the text that is sent is built from a fresh read, which
    // keeps a colleague's new colour.
    await site.set({ aiFloatConfig: withAiBall(site.record, on) }, () =>
      site.change((now) => site.save({ aiFloatConfig: withAiBall(now, on) })),
    )
    toastSuccess(on ? 'AI 悬浮球已开启' : 'AI 悬浮球已关闭')
  }, restoring('更新失败，AI 开关已恢复原状态'))

  return { switches, setCountdown, setHotelAccess, turnSplash, changePoster, turnAiBall }
}
