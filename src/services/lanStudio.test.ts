/*
 * Checks what a probe makes of a console's answers, and how typed addresses and pairing codes
 * become one plain address. Only an answer of 200 with a JSON object counts as a console, and
 * missing names get defaults.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { lanStudioOfCode, probeLanStudio, saveLanStudioUrl } from './lanStudio.ts'

afterEach(() => vi.unstubAllGlobals())

test.each([
  [200, '{"hallName":"一号厅","stageMode":"ppt"}', { ok: true, hallName: '一号厅', stageMode: 'ppt' }],
  [200, '{}', { ok: true, hallName: '播控台', stageMode: '' }],
  [200, '<html>', { ok: false }],
  [404, '{}', { ok: false }],
])('a console that answers %i %s', async (status, body, state) => {
  const fetch = vi.fn(async () => new Response(body, { status }))
  vi.stubGlobal('fetch', fetch)
  expect(await probeLanStudio(' http://10.0.0.5:8899// ')).toEqual(state)
  expect(fetch).toHaveBeenCalledWith(
    'http://10.0.0.5:8899/api/state',
    expect.objectContaining({ headers: {} }),
  )
  // " / " tidies to nothing, so no request goes out. The count is read after the probe has ended
  // and is still 1.
  expect([await probeLanStudio(' / '), fetch.mock.calls.length]).toEqual([{ ok: false }, 1])
})

test('an address typed without "http://" works all the same', () => {
  // A scheme that is already there stays, https included.
  const kept = ['10.0.0.5:8899/', 'https://studio', ' / '].map(saveLanStudioUrl)
  expect(kept).toEqual(['http://10.0.0.5:8899', 'https://studio', ''])
})

test('a pairing code names the console by one of its pages', () => {
  for (const page of ['', '/lectern?hall=2', '/chair', '?a=1', '#/x'])
    for (const start of ['kzn_stage:http://', 'KZN_STAGE: ', 'http://'])
      expect(lanStudioOfCode(`${start}10.0.0.5:8899${page}`)).toBe('http://10.0.0.5:8899')
})
