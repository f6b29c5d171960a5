import { computed, reactive, ref, shallowRef, type Ref } from 'vue'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import { isUnconfirmed } from '@/services/request.ts'
import { copyOf, isSame, layOver, touchedIn, type MergeOptions } from './formMerge.ts'
import { Outdated, reasonOf, sayFailure, useAction, type ActionOptions } from './useAction.ts'
import { useBackOnline } from './useBackOnline.ts'
import { useDraft } from './useDraft.ts'
import { useLatest } from './useLatest.ts'

interface RecordFormOptions<Sent, Form extends object, Args extends unknown[]> extends MergeOptions {
  /** What questions call it: "规则" */
  name: string
  /**
   * The record as the backend has it now; where no call reads it alone, `readAll` reads the list to find it in. Absent:
   * this form only makes new ones. Throws `Outdated` where others have been faster with what the form is for: it closes,
   * and says so
   */
  load?: (id: string) => Promise<Sent | undefined>
  /** What the form begins with; without a record, a new one's */
  toForm: (sent?: Sent) => Form
  /** The first thing that has to be put right, in words */
  wrong?: (form: Form, sent?: Sent) => string
  /** What others have changed beneath what was typed, in words: it's said once, before the next press saves */
  clash?: (form: Form, seen: Sent, now: Sent) => string
  /** `sent` is the record that the form was laid over, undefined for a new one; `touched` names what differs from it */
  save: (form: Form, sent: Sent | undefined, touched: Set<keyof Form & string>, ...args: Args) => unknown
  /** The record once that is saved: a form that `stays` tells what others undo, also when it couldn't be read since */
  saved?: (form: Form, sent: Sent) => Sent
  /** The id of a new record whose reply was lost, if it's there after all */
  find?: (form: Form) => Promise<string | undefined>
  /** In place of `find` where names repeat: the ids of all of that name. The new one wasn't there before */
  alike?: (form: Form) => Promise<string[]>
  /** The question before it is saved, once nothing is wrong; as in `useAction` */
  ask?: ActionOptions<Args>['ask']
  /** What shows the record elsewhere, such as the list behind the form */
  reload?: (how: { quiet: true }) => unknown
  failed?: string
  /** As in `useAction`: begins the next question after a lost reply */
  unsure?: string
  lost?: ActionOptions<Args>['lost']
  lock?: Ref<boolean>
  /** It stands on the page for good, and shows what was saved */
  stays?: boolean
  /** A lost reply closes it too: a second press would add money or stock */
  closesUnsure?: (form: Form) => boolean
}

/**
 * One record in a form. The form shows once the record has loaded. What was typed is laid over the record as it is at
 * the moment of saving, is never written over by a reload, and isn't dropped without a question. `FormSheet` draws it.
 */
export function useRecordForm<Sent, Form extends object, Args extends unknown[] = []>(
  options: RecordFormOptions<Sent, Form, Args>,
) {
  const { name, load, toForm, wrong, clash, save, find, alike, ask, stays, closesUnsure } = options
  const { failed = `保存${name}失败`, lock = ref(false), unsure, lost } = options
  const latest = useLatest()

  const opened = ref(false)
  /** "" for a new one */
  const id = ref('')
  const value = shallowRef<Form>()
  const loadFailed = ref(false)
  const reason = ref('')
  const state = computed(() => (value.value ? 'filled' : loadFailed.value ? 'failed' : 'loading'))
  /** As the form began, or as the record was when it was read last */
  const before = shallowRef() as Ref<Form>
  const sent = shallowRef<Sent>()
  /** A new record that was sent without a reply, and those of its name that were there before */
  let unconfirmed: { form: Form; known: string[] } | undefined
  /** As it was sent last: what the record says of that by now is no colleague's news */
  let own: Form | undefined

  const show = (form: Form) => void (value.value = reactive(copyOf(form)) as Form)
  const isTouched = () => value.value !== undefined && !isSame(before.value, value.value)

  function open(wanted = '', draft?: Form) {
    latest.drop()
    id.value = wanted
    value.value = sent.value = unconfirmed = own = undefined
    opened.value = true
    if (wanted) return void reload()
    before.value = copyOf(draft ?? toForm())
    show(before.value)
  }

  /** Without a question: the record is gone, for example. */
  function close() {
    latest.drop()
    opened.value = false
    value.value = undefined
  }

  /** What the page fills in by itself: nobody typed it, so nobody is asked about it. */
  function fill(fields: Partial<Form>) {
    if (!value.value) return
    for (const form of [before.value, value.value]) Object.assign(form, copyOf(fields))
  }

  async function read() {
    const record = await load?.(id.value)
    if (record === undefined) throw new Error(`${name}不存在或已删除`)
    return record
  }

  /** In words, what colleagues have written since the record was `seen`, beneath what is typed here */
  function newsSince(seen?: Sent) {
    if (!clash || !seen || !value.value) return ''
    const now = before.value
    const newsTo = (form: Form) => clash(form, seen, sent.value!)
    // What the record has as it was sent from here is no news, whatever was typed since
    const known = Object.entries(own ?? {})
      .filter(([name, text]) => newsTo({ ...now, [name]: text }) === newsTo(now))
      .map(([name]) => [name, now[name as keyof Form]])
    return newsTo({ ...value.value, ...Object.fromEntries(known) })
  }

  /** What was touched stays as it was typed. */
  function take(record: Sent) {
    const theirs = toForm(record)
    show(value.value ? layOver([before.value, copyOf(value.value), theirs], options) : theirs)
    before.value = copyOf(theirs)
    sent.value = record
  }

  /** Answers whether the record was loaded. */
  async function reload({ quiet = false } = {}): Promise<boolean> {
    if (!id.value) return false
    loadFailed.value = false
    const outcome = await latest.run(read)
    if (!outcome) return false
    if ('value' in outcome) {
      const seen = value.value && sent.value
      take(outcome.value)
      const news = isTouched() && newsSince(seen)
      if (news) toastWarning(news, 2600) // now: to the next save it's known
      return true
    }
    if (outcome.error instanceof Outdated) {
      if (!quiet) {
        toastWarning(outcome.error.message, 2600)
        void options.reload?.({ quiet: true })
      }
      close()
      return false
    }
    loadFailed.value = true
    reason.value = reasonOf(outcome.error)
    if (!quiet && value.value) sayFailure(outcome.error, '加载失败，请检查网络后重试')
    return false
  }

  useBackOnline(() => opened.value && state.value === 'failed', reload)

  const mayDrop = useDraft(isTouched, {
    title: `放弃未保存的${name}`,
    content: '已填写的内容还没有保存。',
  })

  /** Back to where it was opened. Answers whether it went. */
  async function leave(): Promise<boolean> {
    if (lock.value || !(await mayDrop())) return false
    close()
    return true
  }

  /** First: a sheet that closes can't tell its page any more. */
  function loadAgain(closes: boolean) {
    void options.reload?.({ quiet: true })
    if (closes) close()
    else void reload({ quiet: true })
  }

  function isWrong() {
    const fault = value.value && wrong?.(value.value, sent.value)
    if (fault) toastWarning(fault, 2600)
    return !!fault
  }

  /** A new record whose reply was lost may be there: from then on it's that one which is edited. */
  async function lookForIt({ form, known }: NonNullable<typeof unconfirmed>) {
    const there = alike ? (await alike(form)).find((one) => !known.includes(one)) : await find?.(form)
    if (!there) return
    before.value = form // only what was typed since then is a change
    if (!load && isTouched()) throw new Outdated(`${name}已保存，请核对后再修改`)
    id.value = there
  }

  const send = useAction(
    async (...args: Args) => {
      if (!value.value || isWrong()) return false
      latest.drop()
      if (unconfirmed && !id.value) await lookForIt(unconfirmed)
      if (!load && id.value) {
        toastSuccess(`${name}已保存`)
        return loadAgain(true)
      }
      const seen = sent.value
      if (id.value) take(await read())
      const news = newsSince(seen)
      if (news) throw new Outdated(news)
      if (isWrong()) return false // together with what a colleague has changed
      const form = (own = copyOf(value.value))
      const touched = touchedIn(sent.value ? before.value : ({} as Form), form, options)
      const known = (!id.value && (await alike?.(form))) || []
      try {
        await save(form, sent.value, touched, ...args)
      } catch (error) {
        if (isUnconfirmed(error)) {
          if (!id.value) unconfirmed = { form, known }
          if (closesUnsure?.(form)) loadAgain(true)
        }
        throw error
      }
      before.value = form
      if (options.saved && sent.value) {
        sent.value = options.saved(form, sent.value)
        before.value = toForm(sent.value)
      }
      loadAgain(!stays)
    },
    {
      ask,
      failed,
      unsure,
      lost,
      lock,
      recheck: () => opened.value && loadAgain(false),
      // Not the form: `clash` still has to find what others have written
      refused: () => options.reload?.({ quiet: true }),
    },
  )

  /** What is wrong is said before any question. */
  const submit = async (...args: Args) => (lock.value || !isWrong()) && send(...args)

  return reactive({
    opened,
    id,
    /** The form; absent until the record has loaded */
    value,
    /** The record that it was read from last */
    sent,
    state,
    /** Why it couldn't be loaded, in words */
    reason,
    reload,
    open,
    fill,
    leave,
    close,
    submit,
    busy: lock,
  })
}
