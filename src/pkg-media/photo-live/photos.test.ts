/*
 * Checks how photos are matched against filters, how weights and likes are limited, and that a row
 * survives the way through toPhoto and toPhotoPayload unchanged.
 */
import { expect, it } from 'vitest'
import {
  addLikes,
  photoMatchesFilters,
  toPhoto,
  toPhotoForm,
  toPhotoPayload,
  validatePhotoItemEdit,
} from './photos.ts'

it('knows whether a photo belongs into the list that shows', () => {
  const hidden = toPhoto({ id: 7, status: 0, categoryId: null })
  const shown = toPhoto({ id: 8, status: 1, categoryId: 5 })
  // Gives one answer for the hidden photo and one for the shown photo, in that order.
  const fits = (status: 'all' | 'published' | 'hidden', categoryId = '') =>
    [hidden, shown].map((photo) => photoMatchesFilters(photo, { status, categoryId }))
  expect(fits('all')).toEqual([true, true])
  expect(fits('published')).toEqual([false, true])
  expect(fits('hidden')).toEqual([true, false])
  expect(fits('all', 'uncategorized')).toEqual([true, false])
  expect(fits('all', '5')).toEqual([false, true])
  expect(fits('all', '6')).toEqual([false, false])
})

it('takes weights and likes within their limits', () => {
  const faultOf = (paixu: string, likeCount = '0') =>
    validatePhotoItemEdit({ categoryId: '', paixu, likeCount }).slice(0, 2)
  // '1.5' passes because only its whole part is read.
  expect(['-9999', ' 9999 ', '1.5'].map((paixu) => faultOf(paixu))).toEqual(['', '', ''])
  expect(['-10000', '10000', ''].map((paixu) => faultOf(paixu))).toEqual(['排序', '排序', '排序'])
  expect(['999999', '-1', ''].map((likes) => faultOf('0', likes))).toEqual(['', '点赞', '点赞'])
  // 999979 plus 50 would be 1000029 and stops at the limit; empty text counts as 0.
  expect([addLikes('999979', 50), addLikes('', 10)]).toEqual(['999999', '10'])
})

it('sends back what nobody touched as it came', () => {
  const row = { id: '9', categoryId: null, paixu: -3, status: 0, likeCount: 12 }
  const photo = toPhoto(row)
  // The null category becomes an empty string in the photo and has to turn back into null here.
  expect(toPhotoPayload(photo, '1')).toEqual({ ...row, activityId: '1' })
  expect(toPhotoForm(photo)).toEqual({ categoryId: '', paixu: '-3', likeCount: '12' })
})
