/*
 * Puts together the state of the messages page: a desk with the current account and its balance,
 * and the parts that work on it. `parts` says what each tab does when it's opened, refreshed or
 * scrolled to its end. The page's start loads the notices and then opens the account, which loads
 * the SMS draft and the current tab. Later changes of tab or account run the same `open`
 * functions.
 */
import { computed, reactive, ref, watch } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { getSmsBalance } from '@/services/api/messages.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { useInputs, type MessagesTab } from './inputs.ts'
import type { MessageDesk } from './messageDesk.ts'
import { useAudience } from './useAudience.ts'
import { useDnd } from './useDnd.ts'
import { useNotices } from './useNotices.ts'
import { useRecipientPicker } from './useRecipientPicker.ts'
import { useReplies } from './useReplies.ts'
import { useSmsDraft } from './useSmsDraft.ts'
import { useSmsRecords } from './useSmsRecords.ts'
import { useSmsSend } from './useSmsSend.ts'
import { useTemplates } from './useTemplates.ts'
import { useWechat } from './useWechat.ts'

interface Part {
  /** When its tab is opened: only what isn't there yet */
  open: () => unknown
  reload: () => unknown
  more?: () => unknown
}

/** A conference's notices, and the messages of one account. */
function createMessages() {
  const auth = useAuthStore()
  const inputs = useInputs()
  const page = usePage({
    scope: 'either',
    // These callbacks use `notices`, `parts` and `openAccount`, which are declared further down.
    // That works because they run later; calling one during setup would fail.
    start: () => Promise.all([notices.list.reload(), openAccount()]),
    pull: () => refresh(),
    reachBottom: () => parts[inputs.tab].more?.(),
  })

  // ---------- The account ----------

  const nameOf = (appid: string) =>
    auth.accounts.find((account) => account.appid === appid)?.name || appid || '未选定公众号'
  // An account chosen by hand goes before the one of the page.
  const appid = computed(() => inputs.account || page.at)
  const balance = useLoad(async () => {
    const { balance: beside, data } = await getSmsBalance(appid.value)
    // The balance may stand beside `data`, inside it, or be `data` itself, and is looked for in
    // this order. `??` keeps a balance of 0 from being passed over.
    return toNumberOr(beside ?? (data as { balance?: unknown } | undefined)?.balance ?? data, null)
  })
  // `reactive` unwraps the computed values, so the parts read `desk.appid` without `.value` and
  // follow a change of account. `wechatAppid` is empty when no account was chosen and the active
  // one is 'ALL'.
  const desk: MessageDesk = reactive({
    page,
    appid,
    balance,
    wechatAppid: computed(() => inputs.account || (auth.activeAppid === 'ALL' ? '' : appid.value)),
    canSend: computed(() => page.may('sms_mail:send')),
  })

  // ---------- The tabs ----------

  const notices = useNotices(page)
  // The order matters from here: picker, audience, templates and sending take the draft, and
  // sending also takes `records.afterSending`.
  const draft = useSmsDraft(desk)
  const picker = useRecipientPicker(page, draft)
  const audience = useAudience(desk, draft)
  const templates = useTemplates(desk, draft)
  const records = useSmsRecords(desk)
  const send = useSmsSend(desk, draft, records.afterSending)
  const replies = useReplies(desk)
  const dnd = useDnd(desk)
  const wechat = useWechat(desk)

  // Wraps a reload so that the balance is fetched along with it, quietly, and only if there is an
  // account.
  const withBalance = (reload: () => unknown) => () =>
    Promise.all([reload(), desk.appid && balance.reload({ quiet: true })])
  // Without an account the wrapped function isn't run, so no request goes out with an empty appid.
  const ifSending = (run: () => unknown) => () => (desk.appid ? run() : undefined)

  // Notices need nothing on opening, as the page's start loads them. The SMS tab loads only if its
  // templates are neither there nor on their way. Replies are asked for again on each opening
  // while their list is empty.
  const parts: Record<MessagesTab, Part> = {
    notify: { open: () => {}, reload: withBalance(() => notices.list.reload()), more: notices.list.more },
    sms: {
      open: ifSending(() => draft.templates.value || draft.templates.reloading || draft.reload()),
      reload: ifSending(() => draft.reload()),
    },
    records: {
      open: ifSending(records.open),
      reload: ifSending(withBalance(() => records.reload())),
      more: () => records.list.more(),
    },
    replies: {
      open: ifSending(() => replies.list.rows.length || replies.list.reload()),
      reload: ifSending(() => replies.list.reload()),
      more: replies.list.more,
    },
    tplLogs: { open: wechat.open, reload: wechat.reload, more: () => wechat.list.more() },
  }
  const refresh = () => parts[inputs.tab].reload()
  // The draft is loaded whichever tab is open. It's started first because `open` of the SMS tab
  // looks at whether templates are already reloading.
  const openAccount = () => Promise.all([desk.appid && draft.reload(), parts[inputs.tab].open()])
  // Where the conference didn't load at first, its account is known later
  watch(
    () => page.at,
    () => page.ready && openAccount(),
    { flush: 'post' },
  )
  // Before the page is ready this does nothing: the start opens whichever tab is current by then.
  watch(
    () => inputs.tab,
    (tab) => page.ready && parts[tab].open(),
  )

  return reactive({
    page,
    inputs,
    desk,
    notices,
    draft,
    picker,
    audience,
    templates,
    records,
    send,
    replies,
    dnd,
    wechat,
    refresh,
    accountName: computed(() => nameOf(desk.appid)),
    wechatName: computed(() => nameOf(desk.wechatAppid)),
    choosingAccount: ref(false),
  })
}

export const { start: startMessages, use: useMessages } = sharedByPage(createMessages)
