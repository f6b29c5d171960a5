/*
 * Feeds models as records and as stored texts to the normaliser, the labels and the page tests,
 * which have to agree on both forms. Expected models are compared letter by letter, blanks
 * included.
 */
import { expect, it } from 'vitest'
import {
  isMerchantTileModel,
  isScheduleTileModel,
  isSignTileModel,
  parseTileSignPlaceId,
} from './tileModel.ts'
import { normalizeTileModel, tileModelLabel } from './tileModules.ts'

/**
 * The backslash keeps the placeholder for the conference's id as text. Additions must bring their
 * own leading comma.
 */
const written = (name: string, more = '') => `{"name": "${name}","query": {"id": "\${activityId}"${more}}}`
const signAt = (placeId: unknown) => ({ name: 'applySign', query: { id: '5', placeId } })

it.each([
  // A catalogue page keeps its place, whatever else the tile had in its query
  [{ name: 'applyIndex', query: { id: '1001', from: 'x' } }, written('applyIndex'), '参会报名'],
  [{ name: 'schedulesIndexModern' }, written('schedulesIndex'), '日程管理'],
  [{ name: 'merchantNewIndex' }, written('merchantIndex'), '展商列表'],
  [signAt(' '), written('applySign'), '会议签到'],
  [signAt(null), written('applySign'), '会议签到'],
  [signAt(7), written('applySign', ',"placeId": "7"'), '会议签到(指定会场)'],
  // Others stay as they were written
  [{ name: 'myPage' }, '{"name":"myPage"}', '自定义模块(myPage)'],
  [null, '', '未配置'],
])('reads the model %j', (model, normal, label) => {
  // Null is passed on as it is: turned into the text 'null' it would no longer count as empty.
  for (const form of [model, model && JSON.stringify(model)]) {
    expect(normalizeTileModel(form)).toBe(normal)
    expect(tileModelLabel(form)).toBe(label)
  }
})

it('bears texts that are no model', () => {
  // The first can't be parsed; the others can, but hold no name.
  for (const text of ['见 applySign 页', 'null', '[1]', '7']) {
    expect(normalizeTileModel(text)).toBe(text)
    expect(tileModelLabel(text)).toBe('自定义模块')
    expect(parseTileSignPlaceId(text)).toBe('')
  }
  // Within a text the route is merely searched for, so even a sentence that mentions it counts.
  expect(isSignTileModel('见 applySign 页')).toBe(true)
})

it('tells the pages with templates of their own', () => {
  expect(isScheduleTileModel({ name: 'schedulesIndexNew' })).toBe(true)
  expect(isScheduleTileModel({ name: 'schedulesExperts' })).toBe(false)
  expect(isMerchantTileModel(written('merchantNewIndex'))).toBe(true)
  expect(isMerchantTileModel(undefined)).toBe(false)
})
