/*
 * Checks how pictures and library entries behave at their edges: a share code is decoded back into
 * its link, a broken image is followed through its fallback addresses, and raw records are turned
 * into entries and filtered. The image tests fire `error` by hand on a clock frozen at 1234, so
 * each address can be foretold. Real timers return after every test.
 */
import { readFileSync } from 'node:fs'
import { mount } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader'
import { pageKey } from '@/components/page/pageContext.ts'
import { relaunch, topPage } from '@/platform/pages.ts'
import { thumbnailOf } from '@/services/images.ts'
import { legacyOssHost as legacy, platformOssHost as platform } from '@/services/settings.ts'
import { filterAssets, toOssAsset } from './ossAsset.ts'
import QrShareSheet from './QrShareSheet.vue'
import ResilientImage from './ResilientImage.vue'

afterEach(() => void vi.useRealTimers())

it('shows a link as a code that leads to it', async () => {
  const url = 'https://a.example/h5/#/apply/sign?id=1001&name=林知远'
  relaunch('/pages/hub/index')
  const provide = { [pageKey as symbol]: topPage.value }
  const picture = mount(QrShareSheet, { props: { visible: true, url }, global: { provide } })
    .get('img')
    .attributes('src')!
  const wasm = readFileSync('node_modules/zxing-wasm/dist/reader/zxing_reader.wasm')
  // Has to come before the first read: otherwise the library would fetch its binary by itself. The
  // copy gives a buffer that holds exactly the file's bytes.
  prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(wasm).buffer } })
  const [code] = await readBarcodes(Buffer.from(picture.split(',')[1]!, 'base64'))
  expect(code?.text).toBe(url)
})

it('takes a picture from the other storage host, then past the cache, then gives up', async () => {
  vi.useFakeTimers({ now: 1234 })
  const image = mount(ResilientImage, {
    props: { src: `http://${platform}/a.png?w=1` },
    slots: { default: '无图' },
  })
  const address = () => image.find('img').attributes('src')
  expect(address()).toBe(`https://${platform}/a.png?w=1`)
  await image.get('img').trigger('error')
  expect(address()).toBe(`https://${legacy}/a.png?w=1`)
  await image.get('img').trigger('error')
  await vi.advanceTimersByTimeAsync(220)
  // The second failure swaps the host back and adds the clock modulo 10000, here 1234. It joins
  // with "&" because the address has a query already.
  expect(address()).toBe(`https://${platform}/a.png?w=1&_r=1234`)
  await image.get('img').trigger('error')
  expect(image.text()).toBe('无图')

  // A retry that is still to come dies with its picture
  await image.setProps({ src: 'https://other.example/b.png' })
  await image.get('img').trigger('error')
  await image.setProps({ src: 'https://other.example/c.png' })
  // The pause is 220 ms, so a timer left over from b.png would have replaced c.png by now.
  await vi.advanceTimersByTimeAsync(500)
  expect(address()).toBe('https://other.example/c.png')
})

it('shows the picture itself when the storage makes no small copy of it', async () => {
  vi.useFakeTimers({ now: 1234 })
  const original = `https://${platform}/a.png`
  const src = thumbnailOf(original)
  const image = mount(ResilientImage, { props: { src, original }, slots: { default: '无图' } })
  const fail = async () => {
    await image.get('img').trigger('error')
    await vi.advanceTimersByTimeAsync(220)
  }
  expect(image.get('img').attributes('src')).toBe(`${original}?x-oss-process=image/resize,w_400,m_lfit`)
  // Other host, fresh address, then the original, which starts the count anew and so takes three
  // more failures.
  for (let n = 0; n < 3; n++) await fail()
  expect(image.get('img').attributes('src')).toBe(original)
  for (let n = 0; n < 3; n++) await fail()
  expect(image.text()).toBe('无图')
})

it('tidies and filters library entries', () => {
  const records = [
    { id: 7, url: ' https://a.example/x/%E5%A4%B4%E5%9B%BE.PNG?v=1 ', createDate: '2026-04-17 10:00:00' },
    { id: null, url: 'https://a.example/100%.pdf' },
    { id: 8, url: '' },
  ]
  // The record with an empty address yields an empty list, so `flatMap` drops it and `rest` stays
  // empty.
  const [image, pdf, ...rest] = records.flatMap(toOssAsset)
  expect(image).toMatchObject({ id: '7', kind: 'image', fileName: '头图.PNG', shortDate: '04-17' })
  expect(pdf).toMatchObject({ id: '', key: 'https://a.example/100%.pdf', kind: 'pdf', fileName: '100%.pdf' })
  expect(rest).toEqual([])
  expect(filterAssets([image!, pdf!], 'all', ' 头图 ')).toEqual([image])
})
