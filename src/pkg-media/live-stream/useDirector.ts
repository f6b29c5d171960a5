/*
 * Carries out the quick actions on a hall: switching its play status, turning live on, releasing
 * the sign-in gate, changing the notice and showing the viewers' code. Each change is written to
 * the server first and then patched into the shared list of halls, so a failed call leaves the
 * list as it was. The hall is handed in by the caller and not taken from the current choice, which
 * may change while a dialog is open.
 */
import { reactive, ref } from 'vue'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { useShareLink } from '@/components/useShareLink.ts'
import { updatePlaceQuickConfig } from '@/services/api/places.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { ON_AIR, playStatusLabel } from '@/services/format/labels.ts'
import { textOf, type Row } from '@/services/format/record.ts'
import { changePlace, readPlace } from '@/services/places.ts'
import { shortLinkOf } from '@/services/shortLinks.ts'
import { resolveSiteBase } from '@/services/siteLinks.ts'
import {
  buildLiveShareText,
  buildLiveViewerLink,
  playStatusOptions,
  toLiveHall,
  type LiveHall,
} from './liveHalls.ts'
import type { Halls } from './useHalls.ts'

/** What a director does to a hall at once. Each deed stays with the hall that it was begun for. */
export function useDirector(halls: Halls) {
  const { page } = halls
  /** One change of the air at a time */
  const busy = ref(false)
  // Shared by the three actions below, so they hold one lock between them. The notice form takes
  // only the reload.
  const options = { lock: busy, reload: halls.reload }

  const switchPlayStatus = useAction(
    async (hall: LiveHall, target: number) => {
      // The status on screen may be old, so the row is read again before the write. If the dialog
      // was opened for a hall at 0 and a colleague has since set it to 1, Outdated is thrown and
      // nothing is written. toLiveHall brings both sides to 0, 1 or 2, which makes them
      // comparable.
      const now = toLiveHall(await readPlace(hall.id, page.at))
      if (now.playStatus !== hall.playStatus)
        throw new Outdated(`直播状态已变为「${playStatusLabel(now.playStatus)}」，请核对后再操作`)
      const change = { id: hall.id, playStatus: target, confirmPlayStatusChange: true }
      await updatePlaceQuickConfig(change, page.at)
      halls.patch(hall.id, { playStatus: target })
      toastSuccess(`已切换为「${playStatusLabel(target)}」`)
    },
    {
      ...options,
      ask({ name, playStatus }, target) {
        // `target` is used as an index, which works because the options are built from 0, 1 and 2
        // in that order. Another number would throw here, before anything is asked.
        const { label } = playStatusOptions[target]!
        // Leaving the air gets the stronger title and text. Going on air keeps the ordinary text
        // but still has the danger tone.
        const leaves = playStatus === ON_AIR
        return {
          title: leaves ? '二次确认：结束/切出直播' : '切换直播状态',
          content: leaves
            ? `高危导播提示：「${name}」正在【直播中】，确认切换为「${label}」？切换后观众端将立即变化！`
            : `确认将「${name}」直播状态切换为「${label}」？`,
          confirmText: `切换为${label}`,
          tone: leaves || target === ON_AIR ? 'danger' : undefined,
        }
      },
      failed: '切换直播状态失败，请重试',
    },
  )

  const makeLive = useAction(
    async ({ id }: LiveHall) => {
      // The server takes the number 1, while a LiveHall holds a boolean; hence the different value
      // in the patch.
      await updatePlaceQuickConfig({ id, isLive: 1 }, page.at)
      halls.patch(id, { isLive: true })
      toastSuccess('已开启直播功能')
    },
    {
      ...options,
      ask: ({ name }) => ({
        title: '开启会场直播功能',
        content: `确认将普通会场「${name}」开启为直播厅吗？开启后即可配置推流地址与观众观看码。`,
        confirmText: '确认开启',
      }),
      failed: '开启直播失败，请重试',
    },
  )

  /** Mode, scope and texts of the gate stay for the next time. */
  const releaseGate = useAction(
    async ({ id }: LiveHall) => {
      await changePlace(id, { signPopupEnabled: 0 }, page.at)
      // toLiveHall gives undefined for a gate that is switched off, so the patch matches what the
      // next reload brings.
      halls.patch(id, { gate: undefined })
      toastSuccess('已急救关闭直播签到门禁')
    },
    {
      ...options,
      ask: ({ name }) => ({
        title: '急救关闭直播签到门禁',
        content: `确认立即关闭「${name}」的签到拦截门禁？保存后约 30~45 秒内全体观众将自动解除锁屏并恢复播放。`,
        confirmText: '立即急救解除',
        tone: 'danger',
      }),
      failed: '急救解除门禁失败，请重试',
    },
  )

  // Loads the whole row but edits only its `advice`, and the save sends nothing besides that and
  // the id, so other settings of the hall are not written back from an old copy.
  const notice = useRecordForm({
    name: '跑马灯公告',
    load: (id) => readPlace(id, page.at),
    toForm: (sent?: Row) => ({ advice: textOf(sent?.advice) }),
    async save({ advice }, sent) {
      // The id comes from the row that was loaded, so the text goes to that hall even if another
      // one has been chosen meanwhile. The same object serves as request and as patch, which keeps
      // the trimmed text equal in both.
      const change = { id: normalizeId(sent!.id), advice: advice.trim() }
      await updatePlaceQuickConfig(change, page.at)
      halls.patch(change.id, change)
      toastSuccess('直播间跑马灯公告已更新')
    },
    failed: '更新公告失败，请重试',
    reload: halls.reload,
  })

  // ---------- For viewers ----------

  const code = useShareLink()

  // The title and badge are ready at once, while the link is made in the callback. Both describe
  // the hall as it was handed in; its status is not read again here.
  const showViewerCode = (hall: LiveHall) =>
    code.open(
      {
        title: `${hall.name} · 观众观看码`,
        subtitle: page.name || '微信扫码直达观众 H5 直播间',
        badge: playStatusLabel(hall.playStatus),
        hint: '微信扫码直达观众直播间 · 长按码图可保存发送至参会群',
      },
      async () => {
        // Each step needs the one before: the site's base for the viewers' address, that address
        // for the short link, and the final link for the text to share.
        const baseUrl = await resolveSiteBase(page.at)
        const targetUrl = buildLiveViewerLink(baseUrl, page.activityId, hall.id)
        const link = { appid: page.at, baseUrl, targetUrl, businessType: 'live', businessId: hall.id }
        const url = await shortLinkOf(link, '原观看链接')
        return { url, shareMessage: buildLiveShareText(page.name, hall, url) }
      },
      '生成观众观看码失败',
    )

  return reactive({ busy, switchPlayStatus, makeLive, releaseGate, notice, code, showViewerCode })
}

export type Director = ReturnType<typeof useDirector>
