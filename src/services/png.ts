/**
 * Writes a square of dark and light fields as a PNG data URL without waiting for anything. Each
 * field becomes a block of pixels, the lines are stored uncompressed, and every chunk is framed
 * with its length and CRC-32. The table holds the CRC of each byte value, so that `crc32` can go
 * byte by byte.
 */
const crcTable = Uint32Array.from({ length: 256 }, (_, byte) => {
  for (let bit = 0; bit < 8; bit++) byte = byte & 1 ? 0xedb88320 ^ (byte >>> 1) : byte >>> 1
  return byte
})

function crc32(bytes: Uint8Array) {
  let crc = -1
  for (const byte of bytes) crc = crcTable[(crc ^ byte) & 255]! ^ (crc >>> 8)
  return ~crc
}

function adler32(bytes: Uint8Array) {
  let a = 1
  let b = 0
  for (const byte of bytes) {
    a = (a + byte) % 65521
    b = (b + a) % 65521
  }
  return (b << 16) | a
}

/**
 * The high bits needn't be masked off: a `Uint8Array` keeps only the low eight of each number.
 */
const word = (n: number) => [n >>> 24, n >>> 16, n >>> 8, n]

function join(...parts: ArrayLike<number>[]) {
  const whole = new Uint8Array(parts.reduce((length, part) => length + part.length, 0))
  let offset = 0
  for (const part of parts) {
    whole.set(part, offset)
    offset += part.length
  }
  return whole
}

function chunk(name: string, ...content: ArrayLike<number>[]) {
  const body = join(new TextEncoder().encode(name), ...content)
  // The length leaves out the four letters of the name, but the checksum covers them.
  return join(word(body.length - 4), body, word(crc32(body)))
}

const WIDTH = 700 // at one bit a pixel, a square of this size still fits one uncompressed block

/** A square of dark and light fields as a black and white PNG, at once: packing it would take a promise. */
export function pngDataUrl(fields: boolean[][]): string {
  // Whole pixels only: 29 fields get 24 each, which makes 696, not 700.
  const scale = Math.floor(WIDTH / fields.length)
  const size = fields.length * scale
  // Each line begins with a 0, PNG's mark for "no filter", and its last byte is filled up with
  // zeros.
  const lines = fields.flatMap((row) => {
    const bits = row.map((dark) => (dark ? '0' : '1').repeat(scale)).join('')
    const bytes = bits.match(/.{1,8}/g)!.map((byte) => parseInt(byte.padEnd(8, '0'), 2))
    return Array<number[]>(scale).fill([0, ...bytes])
  })
  const pixels = join(...lines)
  // Low byte first, unlike `word`; a stored block repeats its length inverted.
  const length = [pixels.length, pixels.length >>> 8]
  const png = join(
    [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a],
    chunk('IHDR', word(size), word(size), [1, 0, 0, 0, 0]),
    chunk(
      'IDAT',
      [0x78, 1, 1],
      length,
      length.map((n) => ~n),
      pixels,
      word(adler32(pixels)),
    ),
    chunk('IEND'),
  )
  let text = ''
  for (const byte of png) text += String.fromCharCode(byte)
  return `data:image/png;base64,${btoa(text)}`
}
