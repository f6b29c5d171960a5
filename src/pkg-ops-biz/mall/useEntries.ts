/*
 * Gives categories and banners the same handling: a list, a form to add or change an entry, and
 * removal after a question. The caller's options supply the requests and the fields that differ,
 * while name, picture, sort and state are dealt with here. Form and removal share one lock and
 * load the list again through the same `reload`.
 */
import { reactive, ref } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import { readNumber } from '@/services/format/number.ts'
import type { Params } from '@/services/request.ts'

/** What categories and banners have in common */
export interface Entry {
  id: string
  name: string
  imageUrl: string
  sort: number
  isOn: boolean
}
interface EntryForm {
  name: string
  imageUrl: string
  sort: string
  isOn: boolean
}

/**
 * `more` adds fields to the form, `wrong` checks them, and `body` turns them into fields of the
 * request. `entry` is undefined for a new one.
 */
interface Options<One extends Entry, Form extends object> {
  /** "分类" */
  word: string
  read: () => Promise<One[]>
  more: (entry?: One) => Form
  wrong: (form: EntryForm & Form) => string
  body: (form: EntryForm & Form, entry: One | undefined, touched: Set<string>) => Params
  save: (body: Params) => Promise<unknown>
  remove: (ids: string[]) => Promise<unknown>
  removal: (entry: One) => HostModalOptions
}

/** A short list that the shop's staff write themselves. */
export function useEntries<One extends Entry, Form extends object>(options: Options<One, Form>) {
  const { word, read, more, wrong, body, save } = options
  const list = useLoad(read)
  const lock = ref(false)
  const write = { lock, reload: list.reload }

  const form = useRecordForm({
    name: word,
    // An entry is picked from a fresh reading of the whole list. It is undefined if somebody has
    // deleted it meanwhile.
    load: async (id) => (await read()).find((entry) => entry.id === id),
    toForm: (entry?: One): EntryForm & Form => ({
      name: entry?.name ?? '',
      imageUrl: entry?.imageUrl ?? '',
      sort: String(entry?.sort ?? 0),
      isOn: entry?.isOn ?? true,
      ...more(entry),
    }),
    // The caller's fault comes first. An empty sort counts as 0 and passes, while -1 is refused.
    wrong: (typed) =>
      wrong(typed) ||
      ((readNumber(typed.sort, { whole: true }) ?? 0) >= 0 ? '' : '排序须为大于等于 0 的整数'),
    async save(typed, entry, touched) {
      // This is the `save` of the options, not the method around it: a method's name isn't in
      // scope in its own body. The caller's `body` is spread last and can replace the id, sort or
      // status set here.
      await save({
        ...(entry && { id: entry.id }),
        sort: readNumber(typed.sort, { whole: true }) ?? 0,
        status: Number(typed.isOn),
        ...body(typed, entry, touched),
      })
      toastSuccess(`${word}已${entry ? '更新' : '添加'}`)
    },
    // Ids of the entries that already bear this name, with blanks at the ends of the typed one
    // ignored.
    alike: async ({ name }) =>
      (await read()).filter((entry) => entry.name === name.trim()).map(({ id }) => id),
    together: [['linkType', 'linkId']],
    ...write,
  })

  const remove = useAction(
    async ({ id }: One) => {
      await options.remove([id])
      toastSuccess(`${word}已删除`)
    },
    {
      ask: (entry) => ({ ...options.removal(entry), confirmText: '确认删除', tone: 'danger' }),
      failed: `删除${word}失败`,
      ...write,
    },
  )

  return reactive({ list, form, remove })
}
