import { readListLines, readWords } from '@/services/format/pastedList.ts'

const readPeople = (text: string) => readListLines(text).map(readWords)

/** The eleven digits, where a word ends in them: "(86)13800000008". */
function mobileIn(word: string): string {
  if (/^[+＋]\d/.test(word)) return '' // of another country: +86 is gone by now
  const [mobile = ''] = /1[3-9]\d{9}/.exec(word) ?? []
  return word.replace(/[-+()]/g, '').endsWith(mobile) ? mobile : ''
}

/** One person a line: name, number and remark in any order. Who stands there twice counts once. */
export function parseWhitelistPaste(text: string) {
  const people = readPeople(text).flatMap((words) => {
    const index = words.findIndex(mobileIn)
    const mobile = mobileIn(words[index] ?? '')
    const [contact = '', ...remarks] = words.filter((_, n) => n !== index)
    return mobile || contact ? [{ contact, mobile, remark: remarks.join(' ') }] : []
  })
  const keyOf = ({ mobile, contact }: { mobile: string; contact: string }) => `${mobile}|${contact}`
  const known = new Set<string>()
  return people.filter((one) => !known.has(keyOf(one)) && known.add(keyOf(one)))
}

/** Names and numbers, each once. */
export const parseDeleteKeywords = (text: string) => [...new Set(readPeople(text).flat())]
