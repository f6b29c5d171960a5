/*
 * Checks that `finds` ignores case, accents, full width and blanks.
 */
import { expect, it } from 'vitest'
import { finds } from './search.ts'

// Only a typed blank lets a match run across neighbouring texts: 「三138」 fails, 「丁师傅 13500000022」
// succeeds.
it.each([
  ['wang wei', ['Wang Wei'], true],
  ['jose', ['José'], true],
  ['JOSÉ', ['Jose\u0301'], true],
  ['张三', ['张 三'], true],
  ['１３８ 0000', ['张三', '13800000001'], true],
  ['三138', ['张三', '13800000001'], false],
  ['丁师傅 13500000022', ['苏E·D0022', '丁师傅', '13500000022'], true],
  ['丁师傅 135', ['苏E·D0022', '丁师傅', '13800000001'], false],
  ['', [undefined], true],
])('「%s」 among %j: %s', (searched, texts, found) => expect(finds(searched, ...texts)).toBe(found))
