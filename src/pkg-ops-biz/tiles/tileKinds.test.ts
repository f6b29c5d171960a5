/*
 * Checks how stored tiles are read: which kind their fields add up to, which swatch a transparent
 * gradient came from, and how a flat list becomes a tree. Rows pass through `toTile` first, as
 * they do in the app.
 */
import { expect, it } from 'vitest'
import { applyGradientOpacity } from '@/services/tables/css.ts'
import { tileModelOf } from '@/services/tables/tileModel.ts'
import { opaqueOf, swatchOf, tileGradients } from './gradients.ts'
import { toTile, treeOf } from './tile.ts'
import { tileKindBadge } from './tileKinds.ts'

const model = tileModelOf('schedulesIndexModern')
const poster = '<div class="cms-poster-direct-view"><img src="a"></div>'

// An address outranks content, and content outranks the model only when it holds a poster.
// `b.pdf.html` is a plain link because `.pdf` must end the address or stand before a `?`.
it.each([
  [{ url: 'TEL:0571', model }, 'tel', '一键拨号'],
  [{ url: 'https://a.example/b.PDF?x=1', model }, 'pdf', 'PDF 文档'],
  [{ url: 'https://a.example/b.webp' }, 'poster', '海报长图'],
  [{ url: 'https://a.example/b.svg', content: poster }, 'poster', '海报长图'],
  [{ content: poster, model }, 'poster', '海报长图'],
  [{ url: 'https://a.example/b.pdf.html' }, 'url', '外部链接'],
  [{ model, content: '<p>a</p>' }, 'model', '日程管理'],
  [{ content: '<p>a</p>' }, 'content', '图文内容'],
])('%j is of the kind %s', (fields, type, label) => {
  expect(tileKindBadge(toTile(fields))).toMatchObject({ type, label })
})

it('knows the colours of a gradient that was made transparent', () => {
  const [swatch = ''] = tileGradients
  expect(swatchOf(applyGradientOpacity(swatch, 0.5))).toBe(swatch)
  // Has the colours of the second swatch but another direction, which must survive.
  const own = 'linear-gradient(135deg, #7C4DFF, #9F7AEA)'
  expect([opaqueOf(applyGradientOpacity(own, 0.5)), opaqueOf('#fff')]).toEqual([own, '#fff'])
})

it('lays tiles out in two levels, and loses none', () => {
  const rows = [
    { id: 9, paixu: 10 },
    { id: '10', paixu: '10', pid: '0' },
    { id: 1, pid: 9, paixu: 20 },
    { id: 2, pid: 9 },
    { id: 3, pid: 77 },
    { id: 4, pid: 4, paixu: 30 },
    { id: 5, pid: 1 },
  ]
  const { top, childrenOf } = treeOf(rows.map(toTile))
  const ids = (tiles: { id: string }[]) => tiles.map(({ id }) => id)
  // Tile 3 names a missing parent and tile 4 names itself, so both stand at the top. Tile 3 has no
  // `paixu`, counts as 0 and comes first.
  expect(ids(top)).toEqual(['3', '10', '9', '4'])
  expect(ids(childrenOf(top[2]!))).toEqual(['2', '1'])
  // Tile 5 lies on a third level and can still be reached through its parent.
  expect(ids(childrenOf(childrenOf(top[2]!)[1]!))).toEqual(['5'])
})
