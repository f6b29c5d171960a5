import { isMobile } from '@/services/format/mobile.ts'
import { freeMobiles, readListLines, readWords } from '@/services/format/pastedList.ts'

/** 「0138…」, as one dials it from another town */
const digitBefore = /(?<![\d+＋])\d(?=1[3-9]\d{9}(?!\d))/g

const readPeople = (text: string) =>
  readListLines(text).map((line) => readWords(freeMobiles(line.replace(digitBefore, ''))))

/** One person a line: name, number and remark in any order. Who stands there twice counts once. */
export function parseWhitelistPaste(text: string) {
  const people = readPeople(text).flatMap((words) => {
    const mobile = words.find(isMobile) ?? ''
    const index = words.indexOf(mobile)
    const [contact = '', ...remarks] = words.filter((_, n) => n !== index)
    return mobile || contact ? [{ contact, mobile, remark: remarks.join(' ') }] : []
  })
  const keyOf = ({ mobile, contact }: { mobile: string; contact: string }) => `${mobile}|${contact}`
  const known = new Set<string>()
  return people.filter((one) => !known.has(keyOf(one)) && known.add(keyOf(one)))
}

/** Names and numbers, each once. */
export const parseDeleteKeywords = (text: string) => [...new Set(readPeople(text).flat())]
