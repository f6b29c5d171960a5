/*
 * Adds people to a hotel's whitelist, or removes them, from a pasted text. Adding parses the text
 * and sends the items in one step. Removing takes two: ask has the server match the keywords and
 * shows whom it found, then save deletes just those. The list in matched carries the result from
 * the one to the other, so save depends on ask having run.
 */
import { reactive, type Ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { Outdated } from '@/components/useAction.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  batchTextSaveHotelWhitelist,
  deleteHotelWhitelist,
  matchHotelWhitelistForDelete,
} from '@/services/api/hotelWhitelist.ts'
import { quietly } from '@/services/api/options.ts'
import { toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import { namesInQuestion } from '@/services/format/facts.ts'
import { rowsOf } from '@/services/format/record.ts'
import { nameOf, toWhitelistEntry, type WhitelistEntry } from './whitelist.ts'
import { parseDeleteKeywords, parseWhitelistPaste } from './whitelistPaste.ts'

interface Whitelist {
  page: PageState
  hotels: { id: string }
  lock: Ref<boolean>
  reload: (how: { quiet: true }) => unknown
}

/** Many people at once, out of a pasted list: put on the whitelist, or taken off it. */
export function usePastedNames({ page, hotels, ...shared }: Whitelist) {
  // Makes a new object for each form, so the two texts don't mix.
  const toForm = () => ({ text: '' })

  const add = useRecordForm({
    ...shared,
    name: '名单',
    toForm,
    // save parses the text with the same function, so the check and the request agree on what
    // counts as an entry.
    wrong: ({ text }) => (parseWhitelistPaste(text).length ? '' : '请粘贴至少一条有效姓名或手机号'),
    async save({ text }) {
      const items = parseWhitelistPaste(text)
      const { result } = await batchTextSaveHotelWhitelist({ hotelActivityId: hotels.id, items }, page.at)
      // The default fills in only for a missing count: a reported 0 stays 0. Skipped people are
      // mentioned only if there are some, so 3 added and 0 skipped reads 新增 3 人.
      const { addedCount = items.length, skippedCount } = result ?? {}
      toastSuccess(`新增 ${addedCount} 人${skippedCount ? `，跳过 ${skippedCount}` : ''}`, 2400)
    },
    failed: '导入名单失败',
  })

  /** Whom the server has found for the pasted names */
  let matched: WhitelistEntry[] = []

  const remove = useRecordForm({
    ...shared,
    name: '名单',
    toForm,
    wrong: ({ text }) => (parseDeleteKeywords(text).length ? '' : '请输入要删除的姓名或手机号'),
    // The type is spelled out because ask reads remove inside its own initializer, which
    // TypeScript couldn't infer otherwise.
    async ask(): Promise<HostModalOptions> {
      const keywords = parseDeleteKeywords(remove.value!.text)
      const query = { hotelActivityId: hotels.id, keywords }
      const reply = await matchHotelWhitelistForDelete(query, quietly(page.at))
      const { matched: found, matchedRows } = reply.data ?? reply.result ?? {}
      // Replaced at each question, so no match from an earlier text is left in it. Rows without an
      // id are dropped, as the deletion goes by id and the count in the question should fit it.
      matched = rowsOf(found ?? matchedRows)
        .map(toWhitelistEntry)
        .filter(({ id }) => id)
      // With nobody found it stops before the question, so an empty list isn't sent for deletion.
      if (!matched.length) throw new Outdated('未匹配到可删除的白名单记录')
      const names = namesInQuestion(matched.map(nameOf), '人')
      return {
        title: '确认批量移除白名单',
        content: `共匹配到 ${matched.length} 条白名单记录：${names}，确定立即移除吗？`,
        confirmText: '确认移除',
        tone: 'danger',
      }
    },
    // Takes no form: it deletes the ids that the question was about and doesn't parse or match the
    // text again.
    async save() {
      await deleteHotelWhitelist(
        matched.map(({ id }) => id),
        page.at,
      )
      toastSuccess(`已移除 ${matched.length} 条白名单`)
    },
    failed: '移除失败',
  })

  return reactive({ add, remove })
}
