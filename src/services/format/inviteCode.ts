/** A staff invite as it is typed: without the prefix that its picture carries. */
export const inviteCodeOf = (text: string) =>
  text
    .trim()
    .replace(/^KZN_STAFF_INVITE:/i, '')
    .trim()
