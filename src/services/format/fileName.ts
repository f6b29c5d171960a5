/** Names of conferences and templates hold signs that no file name may. */
export const cleanFileName = (name: string, max = 120) =>
  name
    .replace(/[\\/:*?"<>|\p{Cc}]+/gu, '_')
    .trim()
    .slice(0, max)
