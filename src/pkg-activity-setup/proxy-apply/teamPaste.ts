/*
 * Turns pasted text into people to register, one line at a time. Each line that isn't blank ends
 * up in exactly one place: valid, duplicate, invalid, or counted as a heading. `readPerson` does
 * the splitting and relies on the mobile number having been found before; whatever is left takes
 * its meaning from its position.
 */
import {
  findMobile,
  freeMobiles,
  isHeading,
  listLines,
  numberLike,
  readListLine,
  readWords,
} from '@/services/format/pastedList.ts'

// A delegation as its organiser sends it: a chat's 接龙, or rows of a spreadsheet. One person a line, in any order

export interface PastedMember {
  contact: string
  mobile: string
  unit: string
  office: string
  duties: string
  email: string
}
interface Line {
  lineNo: number
  rawLine: string
}
export interface PasteDuplicate extends Line {
  contact: string
  mobile: string
  reason: 'existing_duplicate' | 'paste_duplicate'
}

export function isPasteHeaderLine(line: string): boolean {
  const text = line.trim()
  return !text || isHeading(text) || /^(?:格式|说明|备注)\s*[：:]/.test(text)
}

const isEmail = (piece: string) => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(piece)

/**
 * Brackets around 2 to 30 characters become spaces, so 张三（心内科） gives a name and a unit.
 */
function readPerson(line: string, mobile: string): PastedMember {
  const text = freeMobiles(line).replace(/[（(]([^（）()]{2,30})[）)]/g, ' $1 ')
  const cells = text.split(/\t+/)
  // A cell with the mobile in it is split even in a spreadsheet row, so that the number can be
  // dropped from among the words. A bare 86 and pieces without a letter or digit go too, empty
  // cells included.
  const pieces = cells
    .flatMap((cell) =>
      cells.length > 1 && !cell.includes(mobile) // what a spreadsheet holds in one cell stays together
        ? cell.trim()
        : readWords(cell),
    )
    .filter((piece) => piece !== mobile && !/^(?:\+?86|[^\p{L}\p{N}]*)$/u.test(piece))
  const email = pieces.find(isEmail) ?? ''
  // Drops the one place where the email stood. Without an email nothing is dropped: no piece is
  // empty by now, so `indexOf` gives -1.
  const [contact = '', unit = '', office = '', ...duties] = pieces.filter(
    (_, n) => n !== pieces.indexOf(email),
  )
  return { contact, mobile, unit, office, duties: duties.join(' '), email }
}

/** `known`: numbers that are on the list already */
export function parseTeamPaste(text: string, known: readonly string[]) {
  const listed = new Set(known)
  const taken = new Set<string>()
  const validItems: PastedMember[] = []
  const duplicates: PasteDuplicate[] = []
  const invalidLines: (Line & { reason: string })[] = []
  let skippedHeaderCount = 0

  for (const [n, row] of listLines(text).entries()) {
    const rawLine = row.trim()
    if (!rawLine) continue
    const line = isPasteHeaderLine(rawLine) ? '' : readListLine(rawLine)
    const mobile = findMobile(line)
    // A long line without anything like a number passes for a title until the first valid or
    // invalid line; after that it is reported, as it may be a person whose number was forgotten.
    const isTitle = !validItems.length && !invalidLines.length && line.length >= 6 && !numberLike.test(line)
    if (!line || (!mobile && isTitle)) {
      skippedHeaderCount++
      continue
    }
    // Blank lines count here, so the number matches the pasted text.
    const place = { lineNo: n + 1, rawLine }
    const person = mobile && readPerson(line, mobile)
    if (!person) invalidLines.push({ ...place, reason: '未识别到有效 11 位手机号' })
    else if (!person.contact) invalidLines.push({ ...place, reason: `手机号 ${mobile} 缺少参会人姓名` })
    else if (listed.has(person.mobile) || taken.has(person.mobile)) {
      const reason = listed.has(person.mobile) ? 'existing_duplicate' : 'paste_duplicate'
      duplicates.push({ ...place, contact: person.contact, mobile: person.mobile, reason })
    } else {
      // Numbers of nameless lines aren't taken, so a later line with the same number and a name is
      // still valid.
      taken.add(person.mobile)
      validItems.push(person)
    }
  }
  return { validItems, duplicates, invalidLines, skippedHeaderCount }
}
