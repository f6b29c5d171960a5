/** Text as GBK bytes. Letters that GBK lacks lose their accent, all else that it lacks becomes "?". */
export function encodeGbk(text: string): Uint8Array<ArrayBuffer> {
  codes ??= reverseTable()
  const bytes: number[] = []
  for (let i = 0; i < text.length; i++) {
    const unit = text.charCodeAt(i)
    const code = codes[unit]!
    if (unit < 0x80) bytes.push(unit)
    else if (code) bytes.push(code >> 8, code & 0xff)
    else bytes.push(...plainLetters(text[i]!))
  }
  return new Uint8Array(bytes)
}

/** Those of which Unicode knows no parts */
const whole: Record<string, string> = Object.fromEntries(
  "ß=ss æ=ae œ=oe ø=o ł=l đ=d ð=d þ=th ı=i Æ=Ae Œ=Oe Ø=O Ł=L Đ=D Ð=D Þ=Th ʻ=' ʼ='"
    .split(' ')
    .map((pair) => pair.split('=')),
)

function plainLetters(letter: string): number[] {
  const plain = whole[letter] ?? letter.normalize('NFD')[0]!
  return plain < '\x80' ? [...plain].map((one) => one.charCodeAt(0)) : [0x3f]
}

/** By UTF-16 unit. Browsers only decode GBK, so all its 23,940 codes are decoded once. */
let codes: Uint16Array | undefined

function reverseTable(): Uint16Array {
  const all: number[] = []
  for (let lead = 0x81; lead <= 0xfe; lead++)
    for (let trail = 0x40; trail <= 0xfe; trail++) if (trail !== 0x7f) all.push((lead << 8) | trail)
  const text = new TextDecoder('gbk').decode(new Uint8Array(all.flatMap((code) => [code >> 8, code & 0xff])))
  const table = new Uint16Array(0x10000)
  all.forEach((code, i) => (table[text.charCodeAt(i)] ||= code))
  return table
}
