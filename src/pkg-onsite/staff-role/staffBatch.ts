import { freeMobiles, readListLines } from '@/services/format/pastedList.ts'
import { countOf, rowsOf, textsOf, type Row } from '@/services/format/record.ts'

/** Whatever is long enough: the backend decides what a number is, and says why it skips one. */
export const parseStaffMobiles = (text: string): string[] => [
  ...new Set(
    readListLines(text)
      .flatMap((line) => freeMobiles(line).split(/[\s,，;；、]+/))
      .filter((piece) => piece.length >= 7),
  ),
]

export type BatchAddResult = ReturnType<typeof toBatchAddResult>

/** The reply may name initial passwords: they are neither kept nor shown. */
export function toBatchAddResult(reply: Row) {
  const successList = rowsOf(reply.successList).map((row) => ({
    ...textsOf(row, 'username', 'mobile', 'workPlace'),
    isNew: row.isNew === true,
  }))
  return {
    successList,
    skippedList: Array.isArray(reply.skippedList) ? reply.skippedList.map(String) : [],
    totalSuccess: countOf(reply.totalSuccess, successList.length),
  }
}

export const accountListOf = ({ successList }: BatchAddResult) =>
  [
    '【Velmora·现场工作人员账号清单】',
    ...successList.map(
      ({ username, mobile, workPlace }) =>
        `${username || mobile}（${mobile || '-'}，${workPlace || '工作人员'}）`,
    ),
  ].join('\n')
