import { readListLines } from '@/services/format/mobile.ts'

/** The eleven digits, where a word ends in them: "+86-13800000008", "(86)13800000008". */
function mobileIn(word: string): string {
  const [mobile = ''] = /1[3-9]\d{9}/.exec(word) ?? []
  return word.replace(/[-+()]/g, '').endsWith(mobile) ? mobile : ''
}

/** One person a line: name, number and remark in any order. Who stands there twice counts once. */
export function parseWhitelistPaste(text: string) {
  const people = readListLines(text).flatMap((line) => {
    const words = line.split(/[，,、\t|/\s]+/).filter(Boolean)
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
export const parseDeleteKeywords = (text: string) => [
  ...new Set(readListLines(text).flatMap((line) => line.split(/[，,、;\s]+/).filter(Boolean))),
]
