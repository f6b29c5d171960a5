/*
 * Joins conversation, run, composer, voice input and briefing into one reactive object. The empty
 * or filled `activityId` decides what is asked about; conversation and run read it through
 * functions, so they follow a switch. When it or the tenant changes, the shown conversation is
 * dropped and loaded again. A timer looks for answers that nobody followed to their end, within a
 * limited time.
 */
import { computed, nextTick, reactive, ref, watch } from 'vue'
import { usePageTimer } from '@/components/page/pageContext.ts'
import { usePage } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { getCopilotBriefingToday } from '@/services/api/copilot.ts'
import { isOutage } from '@/services/request.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { toBriefing, type CopilotBriefingCard } from './briefing.ts'
import { useComposer } from './useComposer.ts'
import { useConversation } from './useConversation.ts'
import { useCopilotRun } from './useCopilotRun.ts'
import { useVoiceInput } from './useVoiceInput.ts'

const LONGEST = 120_000 // ms that an answer may take

/** The AI assistant, for the current conference or for all of the tenant's. */
export function useCopilot() {
  const auth = useAuthStore()
  /** All conferences, although one is current */
  const portfolio = ref(false)
  /** Empty where the questions are about all of them */
  const activityId = computed(() => (portfolio.value ? '' : auth.currentActivityId))
  // Choosing 'tenant' while no conference is current leaves `portfolio` false, so a conference
  // that becomes current later is used at once.
  const scope = computed({
    get: () => (activityId.value ? 'activity' : 'tenant'),
    set: (wanted) => (portfolio.value = wanted === 'tenant' && !!auth.currentActivityId),
  })

  const page = usePage({ scope: 'either', start: load, show: load, hide: () => voice.release() })
  const chat = useConversation(() => activityId.value || '0')
  const run = useCopilotRun(chat, () => activityId.value)
  const composer = useComposer(run.ask)
  const voice = useVoiceInput((text) => {
    composer.text = text
    run.ask(text)
  })

  const briefing = useLoad(
    async () => toBriefing((await getCopilotBriefingToday()).data),
    () => auth.tenantVersion,
  )
  watch(() => auth.tenantVersion, briefing.clear)
  const mayBrief = () =>
    auth.canModule('ai_copilot', 'ai_copilot:briefing', {
      scope: activityId.value ? undefined : 'tenant',
      activityId: activityId.value,
    })

  async function load() {
    if (!activityId.value && !auth.contextLoaded) await auth.refreshContext().catch(() => {})
    if (mayBrief()) void briefing.reload({ quiet: true })
    else briefing.clear()
    // A conversation already on screen is kept and only brought up to date.
    if (chat.state === 'filled') await catchUp()
    else await chat.reload()
    waitsSince = Date.now()
  }

  // Start of the two minutes in which the timer looks for answers, about 24 looks at one every 5
  // s. A load, the start or end of a run, and an outage each begin them anew.
  let waitsSince = 0
  watch(
    () => chat.running,
    () => (waitsSince = Date.now()),
  )
  usePageTimer(5000, () => Date.now() - waitsSince < LONGEST && catchUp())
  async function catchUp() {
    await chat.catchUp().catch((error: unknown) => {
      if (isOutage(error)) waitsSince = Date.now() // nobody could be asked meanwhile
    })
  }

  /** Until the conversation of the scope chosen last is there */
  let arriving = Promise.resolve()
  // Leaves first, so nothing of the old conversation shows while the page is entered. The page has
  // `load` as its `start` too, hence the call here only if it was ready before and still is.
  async function changeScope() {
    chat.leave()
    page.activityId = activityId.value
    const wasOpen = page.ready
    await page.enter()
    if (wasOpen && page.ready) await load()
  }
  watch([activityId, () => auth.tenantVersion], () => {
    if (auth.isLoggedIn) arriving = changeScope()
  })

  async function askAbout({ activityId: id, activityName }: CopilotBriefingCard) {
    if (id) {
      auth.setCurrentActivity(id, activityName)
      portfolio.value = false
      // Lets the watcher above run, which puts the new promise in `arriving`. Without this the old
      // one would be awaited, and `ask` would refuse while the conversation is still loading.
      await nextTick()
      await arriving
    }
    run.ask(`帮我汇总「${activityName}」目前的筹备进度和待处理事项`)
  }

  return reactive({
    page,
    scope,
    activityId,
    chat,
    composer,
    voice,
    briefing,
    askAbout,
    ask: run.ask,
    stop: run.stop,
  })
}

export type Copilot = ReturnType<typeof useCopilot>
