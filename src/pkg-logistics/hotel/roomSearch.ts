/** What the server can search room assignments by */
export type AssignField = 'number' | 'mobile' | 'orderSn' | 'contact'

/** Which fields a text may stand in, the likeliest first. */
export function assignSearchFields(text: string): AssignField[] {
  if (/^1[3-9]\d{6,10}$/.test(text)) return ['mobile', 'orderSn', 'number']
  if (/^[\w-]{12,}$/.test(text)) return ['orderSn', 'mobile', 'number']
  if (isRoomNumber(text, 10)) return ['number', 'mobile', 'orderSn']
  return ['contact', 'number', 'orderSn']
}

/** "801", "A-1203", "3#": digits, with letters perhaps */
export const isRoomNumber = (text: string, longest = 12) =>
  text.length <= longest && /^[a-z\d#-]*\d[a-z\d#-]*$/i.test(text)
