import { computed, reactive, ref, watch } from 'vue'
import { usePageTimer } from '@/components/page/pageContext.ts'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { useBackOnline } from '@/components/useBackOnline.ts'
import { useChannels, type Channel } from '@/components/useChannels.ts'
import { useDraft } from '@/components/useDraft.ts'
import { backTo, push } from '@/platform/pages.ts'
import { addressOf, type RoutePath } from '@/platform/routes.ts'
import { getApplyConfigByChannel } from '@/services/api/channels.ts'
import { normalizeId } from '@/services/format/id.ts'
import { toNumberOr, yuan } from '@/services/format/number.ts'
import { sendPageEvent } from '@/services/pageEvents.ts'
import { computeChannelPrice } from '../prices/channelPrice.ts'
import { normalizeChannelFormConfig, type ChannelForm } from './registrationForm.ts'
import { useSingleApply } from './useSingleApply.ts'
import { useTeamApply } from './useTeamApply.ts'

const ORDERS = 'pkg-ops-biz/apply/index'

/** The last registration that went through */
export interface Outcome {
  title: string
  desc: string
  orderId: string
  orderSn: string
}

/** What each channel asks: read once, and again only where it failed. */
function useChannelForms(at: () => string) {
  const forms = reactive(new Map<string, ChannelForm | 'loading' | 'failed'>())
  const reads = new Map<string, Promise<void>>()
  const errors = new Map<string, unknown>()

  async function read(id: string) {
    forms.set(id, 'loading')
    try {
      const { result, data } = await getApplyConfigByChannel(id, at())
      forms.set(id, normalizeChannelFormConfig(result ?? data))
    } catch (error) {
      errors.set(id, error)
      forms.set(id, 'failed')
      reads.delete(id)
    }
  }
  function load(id: string): Promise<void> {
    if (!reads.has(id)) reads.set(id, read(id))
    return reads.get(id)!
  }

  const missed = () => [...forms.keys()].filter((id) => forms.get(id) === 'failed')
  useBackOnline(
    () => missed().length > 0,
    () => missed().forEach(load),
  )

  const find = (id: string) => {
    const form = forms.get(id)
    return typeof form === 'object' ? form : undefined
  }
  return {
    load,
    /** Absent until it has loaded */
    find,
    /** For `ListState` */
    stateOf: (id: string) => {
      const form = forms.get(id) ?? 'loading'
      const state = typeof form === 'object' ? 'filled' : form
      return { state, error: errors.get(id), reload: () => load(id) }
    },
  }
}

/** What both tabs register with */
export type Desk = ReturnType<typeof useDesk>

function useDesk() {
  const page = usePage({ start: reload })
  const channels = useChannels(page)
  const forms = useChannelForms(() => page.at)
  /** One registration at a time */
  const lock = ref(false)
  /** The reply to the last one was lost: it may be there. */
  const lost = ref(false)
  const outcome = ref<Outcome>()

  const list = computed(() =>
    channels.list.toSorted((a, b) => toNumberOr(a.paixu, 0) - toNumberOr(b.paixu, 0)),
  )
  /** A price stage may end while the page is open. */
  const now = ref(Date.now())
  usePageTimer(15_000, () => (now.value = Date.now()))
  const priceOf = (channel: Channel) => computeChannelPrice(channel, now.value)

  const labelOf = (channel: Channel) => {
    const { effectivePrice, isTiered, phase } = priceOf(channel)
    const costs = effectivePrice > 0 ? yuan(effectivePrice) : '免费'
    return `${channel.name || '未命名通道'} (${costs}${isTiered ? `·${phase}` : ''})`
  }

  async function reload() {
    if (page.activityId) await channels.load.reload()
  }
  /** For a question: what the channels want to know, and what they cost by now. Colleagues register people, too. */
  async function refresh(channelIds: string[]) {
    await Promise.all([channels.load.reload({ quiet: true }), ...channelIds.map(forms.load)])
    now.value = Date.now()
  }
  /** It may have filled a price stage. */
  function changed() {
    sendPageEvent('apply:order-updated')
    return channels.load.reload({ quiet: true })
  }

  return {
    page,
    channels,
    forms,
    lock,
    lost,
    outcome,
    list,
    reload,
    options: computed(() => list.value.map((channel) => ({ value: channel.id, label: labelOf(channel) }))),
    find: (id: string) => list.value.find((channel) => channel.id === id),
    priceOf,
    refresh,
    /** For `useAction` */
    write: {
      lock,
      lost,
      unsure: '上次提交结果未确认，可能已经录入。\n',
      reload: changed,
    },
  }
}

/** Staff register others: one person, or a delegation. */
function createProxyApply() {
  const desk = useDesk()
  const { page, outcome } = desk
  const tab = ref<'single' | 'batch'>(['batch', 'team'].includes(page.query.tab ?? '') ? 'batch' : 'single')
  const single = useSingleApply(desk)
  const team = useTeamApply(desk)

  // Only the first load chooses: a channel that is gone later isn't replaced by another one
  const stop = watch(desk.list, ([first]) => {
    if (!first) return
    stop()
    const { id } = desk.find(normalizeId(page.query.channelId)) ?? first
    single.choose(id)
    team.choose(id)
  })

  const isTouched = () => single.isTouched() || team.isTouched()
  useDraft(isTouched, { title: '放弃未提交的报名', content: '已填写的内容还没有提交。' })

  const go = (path: RoutePath, query = {}) => push(addressOf(path, { activityId: page.activityId, ...query }))
  /** Lists that pile up would all load again with each registration. What is half-written stays below */
  const showOrders = () =>
    (!isTouched() && backTo(ORDERS, page.activityId, { tab: 'orders' })) || go(ORDERS, { tab: 'orders' })

  return reactive({
    page,
    tab,
    single,
    team,
    outcome,
    options: desk.options,
    busy: desk.lock,
    channels: desk.channels.load,
    formStateOf: desk.forms.stateOf,
    formOf: desk.forms.find,
    mayOpen: page.mayOpen,
    go,
    showOrders,
    reload: desk.reload,
  })
}

export const { start: startProxyApply, use: useProxyApply } = sharedByPage(createProxyApply)
