/*
 * Keeps the address of a playback console and the outcome of the last attempt to reach it. `probe`
 * starts the attempt and yields a sentence for either result. When the page shows again, a changed
 * address replaces the old one and clears its answer.
 */
import { reactive, ref } from 'vue'
import { usePageVisits } from '@/components/page/pageContext.ts'
import type { PageState } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { stageScreenModeLabel } from '@/services/format/labels.ts'
import { lanPageOfCode, lanStudioOfCode, probeLanStudio, readLanStudioUrl } from '@/services/lanStudio.ts'

/** The playback console in the venue's own network: of the code that led here, else the one that this device keeps. */
export function useLanConsole(page: PageState) {
  // Read once at setup; a usable code outranks the kept address for as long as the page lives.
  const scanned = lanPageOfCode(page.handed.lanUrl ?? page.query.lanUrl ?? '')
  const current = () => scanned || readLanStudioUrl()
  const address = ref(current())

  const answer = useLoad(
    async (console) => {
      const state = await probeLanStudio(lanStudioOfCode(console))
      return state.ok
        ? `局域网直连成功：${state.hallName}（${stageScreenModeLabel(state.stageMode)}）`
        : '暂未连通该局域网播控台（请确认手机与播控机在同一 Wi-Fi 且未受浏览器 HTTPS 混合内容拦截）'
    },
    () => address.value,
  )

  usePageVisits({
    show() {
      if (current() === address.value) return
      answer.clear()
      address.value = current()
    },
  })

  return reactive({
    address,
    answer,
    probe: () => address.value && answer.reload(),
  })
}
