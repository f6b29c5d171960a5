import { computed, reactive, ref, shallowReactive, watch } from 'vue'
import { topPage } from '@/platform/pages.ts'
import type { IconName } from './icons.ts'

/**
 * Toast, loading, dialogs and choice lists: one record for the whole app, drawn by the feedback host of the page on
 * top. A question is a promise; "no" is an answer, not an error.
 */
type ToastTone = 'info' | 'success' | 'warning' | 'error' | 'loading'
type ModalTone = 'primary' | 'warning' | 'danger' | 'success'

interface HostToastOptions {
  tone?: ToastTone
  duration?: number
  /** Takes every touch while the toast shows */
  mask?: boolean
}

interface ModalHighlight {
  label: string
  value: string
  accent?: boolean
}

export interface HostModalOptions {
  title?: string
  content?: string
  tone?: ModalTone
  showCancel?: boolean
  confirmText?: string
  cancelText?: string
  /** Colours nothing: a red counts as the tone danger */
  confirmColor?: string
  editable?: boolean
  placeholder?: string
  initialValue?: string
  multiline?: boolean
  maxLength?: number
  required?: boolean
  requiredMsg?: string
  highlights?: ModalHighlight[]
  closeOnMask?: boolean
}

interface HostModalResult {
  confirm: boolean
  cancel: boolean
  /** The text entered, when there was an input */
  content?: string
}

export interface HostAction {
  label: string
  desc?: string
  icon?: IconName
  danger?: boolean
  disabled?: boolean
}

interface HostActionSheetOptions {
  title?: string
  subtitle?: string
  actions: HostAction[]
  cancelText?: string
}

type Open<Options, Result> = Options & { owner: number; settle: (result: Result) => void }
type OpenModal = Open<Required<HostModalOptions>, HostModalResult> & { inputValue: string; errorTip: string }
type OpenSheet = Open<Required<HostActionSheetOptions>, number | null>

interface FeedbackHostState {
  /** `seq` counts the toasts: the same text twice appears twice */
  toast: { message: string; tone: ToastTone; mask: boolean; seq: number } | undefined
  loading: { title: string; owner: number } | undefined
  modal: OpenModal | undefined
  actionSheet: OpenSheet | undefined
}

export const feedbackHostState = reactive<FeedbackHostState>({
  toast: undefined,
  loading: undefined,
  modal: undefined,
  actionSheet: undefined,
})

// ---------- Words that tell a tone ----------

// A guess, for questions and toasts without a `tone`. Where the colour matters, give one: other words change the guess.

const asksFirst = /^(请先|请填写|请输入|请选择)|不能为空/
const refusalPattern = /未通过|不通过|未成功|不成功/
const errorTextPattern = /失败|错误|异常|超时|无权|禁止|无效|崩溃/
const successTextPattern =
  /成功|已复制|已保存|已更新|已发送|已标记|已完成|已新增|已同步|已开启|已关闭|通过|已删除|已重置/
const toastWarningTextPattern =
  /请先|请填写|请输入|请选择|不能为空|未找到|未生成|未获取到|暂无|锁定|不可|无法|缺失|跳过|不能/
const dangerTextPattern =
  /删除|清空|打款失败|放弃|撤销|解绑|退票|退出登录|强退|重置|驳回|作废|拉黑|移出|取消任务/
const modalWarningTextPattern = /无法|提醒|注意|未通过|确认发送|短信|未填|缺失|异常|警告|拦截/
const redPattern = /dc2626|ef4444|e11d48|b91c1c/i

const toastTones: [RegExp, ToastTone][] = [
  [asksFirst, 'warning'],
  [refusalPattern, 'error'],
  [errorTextPattern, 'error'],
  [successTextPattern, 'success'],
  [toastWarningTextPattern, 'warning'],
]

export const inferToastTone = (text: string): ToastTone =>
  toastTones.find(([pattern]) => pattern.test(text.trim()))?.[1] ?? 'info'

export function inferModalTone({
  title = '',
  content = '',
  confirmText = '',
  confirmColor = '',
}: HostModalOptions) {
  const asked = `${title} ${confirmText}`
  if (redPattern.test(confirmColor) || dangerTextPattern.test(asked)) return 'danger'
  return modalWarningTextPattern.test(`${asked} ${content}`) ? 'warning' : 'primary'
}

// ---------- The host that draws ----------

const hosts = shallowReactive<number[]>([])

/** The host of the page on top; where it has none, the newest. 0: nobody draws. */
export const activeHostId = computed(() => {
  const top = topPage.value?.id ?? 0
  return hosts.includes(top) ? top : (hosts.at(-1) ?? 0)
})

export function registerFeedbackHost(pageId: number) {
  hosts.push(pageId)
  return () => {
    hosts.splice(hosts.indexOf(pageId), 1)
    if (feedbackHostState.loading?.owner === pageId) hideHostLoading()
  }
}

// A question belongs to the page that asked it
watch(
  activeHostId,
  (active) => {
    if (feedbackHostState.modal && feedbackHostState.modal.owner !== active) resolveHostModal(false)
    if (feedbackHostState.actionSheet && feedbackHostState.actionSheet.owner !== active)
      resolveHostActionSheet(null)
  },
  { flush: 'sync' },
)

// ---------- Toast and loading ----------

let toastTimer: ReturnType<typeof setTimeout> | undefined
let toasts = 0

/** Answers whether it was shown. */
export function showHostToast(
  text: string,
  { tone, duration = 2000, mask = false }: HostToastOptions = {},
): boolean {
  const message = text.trim()
  if (!activeHostId.value || !message) return false
  clearTimeout(toastTimer)
  feedbackHostState.toast = { message, tone: tone ?? inferToastTone(message), mask, seq: ++toasts }
  toastTimer = setTimeout(hideHostToast, Math.max(800, duration))
  return true
}

export function hideHostToast() {
  clearTimeout(toastTimer)
  feedbackHostState.toast = undefined
}

export const toastSuccess = (text: string, duration = 2000) =>
  showHostToast(text, { tone: 'success', duration })
export const toastError = (text: string, duration = 2400) => showHostToast(text, { tone: 'error', duration })
export const toastWarning = (text: string, duration = 2200) =>
  showHostToast(text, { tone: 'warning', duration })
export const toastInfo = (text: string, duration = 2000) => showHostToast(text, { tone: 'info', duration })

/** Says a failure in its own words, cut to what a toast holds. It never looks like a success, or like news. */
export function toastFailure(text: string, cut = 36, duration = 2400): boolean {
  const message = text.slice(0, cut)
  const tone = inferToastTone(message)
  const failed: Partial<Record<ToastTone, ToastTone>> = { success: 'error', info: 'warning' }
  return showHostToast(message, { tone: failed[tone] ?? tone, duration })
}

/** Covers the page until `hideHostLoading`. */
export function showHostLoading(title = '加载中...'): boolean {
  if (!activeHostId.value) return false
  hideHostToast() // how the action before it went: it would lie over this
  feedbackHostState.loading = { title: title || '加载中...', owner: activeHostId.value }
  return true
}

export function hideHostLoading() {
  feedbackHostState.loading = undefined
}

/** Covers the page while something is under way, and gives back what it brings. */
export async function whileLoading<T>(title: string, work: () => Promise<T>): Promise<T> {
  const cover = showHostLoading(title) && feedbackHostState.loading
  try {
    return await work()
  } finally {
    if (cover && cover === feedbackHostState.loading) hideHostLoading()
  }
}

/** Waiting holds nobody: without its cover, what is under way goes on. */
export function uncoverHostLoading() {
  const { title } = feedbackHostState.loading!
  hideHostLoading()
  showHostToast(title, { tone: 'loading' })
}

// ---------- Questions ----------

const modalDefaults = {
  title: '提示',
  content: '',
  showCancel: true,
  confirmText: '确定',
  cancelText: '取消',
  confirmColor: '',
  editable: false,
  placeholder: '请输入内容...',
  initialValue: '',
  multiline: false,
  maxLength: 200,
  required: false,
  requiredMsg: '请先填写内容',
  highlights: [] as ModalHighlight[],
  closeOnMask: false,
}

/** Without those that a caller left undefined: they take the default */
const given = <Options extends object>(options: Options) =>
  Object.fromEntries(Object.entries(options).filter(([, value]) => value !== undefined)) as Options

/** A newer question cancels the one that is open. */
export function openHostModal(options: HostModalOptions): Promise<HostModalResult> {
  const owner = activeHostId.value
  if (!owner) return Promise.resolve({ confirm: false, cancel: true })
  feedbackHostState.modal?.settle({ confirm: false, cancel: true })
  return new Promise((settle) => {
    const asked = { ...modalDefaults, ...given(options) }
    const tone = options.tone ?? inferModalTone(asked)
    const inputValue = asked.initialValue
    feedbackHostState.modal = { ...asked, tone, inputValue, errorTip: '', owner, settle }
  })
}

export function resolveHostModal(confirm: boolean) {
  const modal = feedbackHostState.modal
  if (!modal) return
  if (confirm && modal.editable && modal.required && !modal.inputValue.trim()) {
    modal.errorTip = modal.requiredMsg
    return
  }
  feedbackHostState.modal = undefined
  modal.settle({ confirm, cancel: !confirm, ...(modal.editable && { content: modal.inputValue }) })
}

export const hostDialog = {
  confirm: async (options: HostModalOptions) =>
    (await openHostModal({ ...options, showCancel: true })).confirm,
  alert: async (options: HostModalOptions) => void (await openHostModal({ ...options, showCancel: false })),
  /** The text entered; null when cancelled */
  prompt: async (options: HostModalOptions) => {
    const { confirm, content = '' } = await openHostModal({ ...options, showCancel: true, editable: true })
    return confirm ? content : null
  },
}

/** The index of the chosen action; null when cancelled. */
export function openHostActionSheet(options: HostActionSheetOptions): Promise<number | null> {
  const owner = activeHostId.value
  if (!owner) return Promise.resolve(null)
  feedbackHostState.actionSheet?.settle(null)
  const asked = { title: '', subtitle: '', cancelText: '取消', ...given(options) }
  return new Promise((settle) => {
    feedbackHostState.actionSheet = { ...asked, owner, settle }
  })
}

export const chooseAction = openHostActionSheet

/** An action that knows what it does */
export type Deed = HostAction & { run: () => unknown }

/** Runs the chosen one. What is false isn't offered. */
export async function chooseDeed({
  actions,
  ...options
}: Omit<HostActionSheetOptions, 'actions'> & { actions: readonly (Deed | false)[] }) {
  const deeds = actions.filter((action) => action !== false)
  const chosen = await chooseAction({ ...options, actions: deeds })
  if (chosen !== null) await deeds[chosen]!.run()
}

export function resolveHostActionSheet(index: number | null) {
  const sheet = feedbackHostState.actionSheet
  if (!sheet || (index !== null && sheet.actions[index]?.disabled)) return
  feedbackHostState.actionSheet = undefined
  sheet.settle(index)
}

/** Nobody may do any more what is offered or asked. A message stays, and so does what is being typed. */
export function withdrawOffers() {
  resolveHostActionSheet(null)
  const { showCancel, editable } = feedbackHostState.modal ?? {}
  if (showCancel && !editable) resolveHostModal(false)
}

// ---------- Tab bar ----------

const otherOverlays = ref(0)
export const hideTabBarForOverlay = () => void otherOverlays.value++
export const restoreTabBarAfterOverlay = () =>
  void (otherOverlays.value = Math.max(0, otherOverlays.value - 1))

/** The tabs stand back while a question or another overlay is open. */
export const tabBarVisible = computed(
  () => !feedbackHostState.modal && !feedbackHostState.actionSheet && otherOverlays.value === 0,
)
