/*
 * Checks the way from the ticked people and list filters, by way of the starting form, to the
 * request for a PDF of badges. The sample people have two ticked ids and a list filtered by
 * 'printed' and status '0'; single tests vary the scope, the ticks, the template or the reprint.
 * The last table goes through the refusals and expects the message for each.
 */
import { describe, expect, it } from 'vitest'
import {
  buildBadgeExportPayload,
  normalizeBadgeLayoutMode,
  toBadgeExportForm,
  type BadgeExportPeople,
} from './badgeExport.ts'
import { toBadgeTemplate } from './badgeModel.ts'

/**
 * All filters but printStatus, which is added where it is needed, as its value changes the
 * outcome.
 */
const anybody = { keyword: '', applyActivityChannelConfigId: '', badgeType: '', status: '', verifyStatus: '' }
const people: BadgeExportPeople = {
  activityId: '1001',
  selectedIds: ['7001', '7002'],
  filters: { ...anybody, printStatus: 'printed', status: '0' },
}
const nobodyTicked = { ...people, selectedIds: [] }
const reprint = { sourceRecordId: '60', reprintReason: '证件遗失补打', applyOrderIds: ['7003'] }
const vipCard = toBadgeTemplate({ id: 302, name: 'VIP 金卡', publishedVersion: 1, printSide: 'double' })
/**
 * Has no publishedVersion, so it counts as not yet published.
 */
const draft = toBadgeTemplate({ id: 303, name: '工作人员证' })

/**
 * Two ids are ticked in people, so the scope here is 'selected' unless a test replaces it.
 */
const form = { ...toBadgeExportForm(people, vipCard), printMode: 'onsite' as const, autoTemplate: true }

it('begins with those ticked, else with whom the list shows', () => {
  const scopeOf = (printStatus: 'unprinted' | 'printed' | 'all', selectedIds: string[] = []) =>
    toBadgeExportForm({ ...people, selectedIds, filters: { ...anybody, printStatus } }).printScope
  // Ticks win even though the list shows the unprinted.
  expect(scopeOf('unprinted', ['7001'])).toBe('selected')
  expect(scopeOf('unprinted')).toBe('unprinted')
  expect([scopeOf('printed'), scopeOf('all')]).toEqual(['filtered', 'filtered'])
})

it('takes side and layout from the template', () => {
  expect(form).toMatchObject({ templateId: '302', printSide: 'double', layoutMode: '1' })
  // Spaces and capitals don't matter, eight to a sheet becomes six, and what isn't known or set
  // becomes single badges.
  expect([' A4_4 ', '6', 'a4_8', '2x3', undefined].map(normalizeBadgeLayoutMode)).toEqual(
    ['4', '6', '6', '1', '1'], // prettier-ignore
  )
})

describe('the request', () => {
  const queryOf = (printScope: typeof form.printScope, filters = people.filters) =>
    buildBadgeExportPayload({ ...form, printScope }, { ...people, filters }).query

  it('names the people, or asks as the list did', () => {
    expect(queryOf('selected')).toEqual({ activityId: '1001', ids: '7001,7002' })
    // The scope overrides the list's own 'printed'. Status '0' survives because a non-empty string
    // is truthy; the empty filters vanish.
    expect(queryOf('unprinted')).toEqual({ activityId: '1001', status: '0', printStatus: 'unprinted' })
    expect(queryOf('filtered')).toEqual({ activityId: '1001', status: '0', printStatus: 'printed' })
    // 'all' means no condition, so printStatus is absent from the request.
    expect(queryOf('filtered', { ...anybody, printStatus: 'all', keyword: '李' })).toEqual({
      activityId: '1001',
      keyword: '李',
    })
  })

  it('says whose badges of which batch are printed again', () => {
    // The form still says 'selected' with nobody ticked; the batch supplies both the ids and the
    // scope.
    expect(buildBadgeExportPayload(form, { ...nobodyTicked, reprint })).toMatchObject({
      printScope: 'reprint',
      query: { activityId: '1001', ids: '7003' },
      sourceRecordId: '60',
      reprintReason: '证件遗失补打',
    })
  })

  it('names a template only where the rules don’t choose', () => {
    // An unpublished template is no obstacle while the rules choose, since its id isn't sent.
    expect(buildBadgeExportPayload(form, people, draft)).toMatchObject({
      templateId: undefined,
      templateName: '按规则自动匹配',
    })
    expect(buildBadgeExportPayload({ ...form, autoTemplate: false }, people, vipCard)).toMatchObject({
      templateId: '302',
      templateName: 'VIP 金卡',
    })
  })
})

// The first entry is both the title and the expected message; the rest are the arguments, typed
// after the function itself. Each row breaks one rule.
it.each<[string, ...Parameters<typeof buildBadgeExportPayload>]>([
  ['缺少会议 ID', form, { ...people, activityId: '' }, vipCard],
  ['请先勾选要导出的参会人员', form, nobodyTicked, vipCard],
  ['请至少选择 1 位补打人员', form, { ...people, reprint: { ...reprint, applyOrderIds: [] } }, vipCard],
  [
    '请填写补打原因（如：胸卡遗失补打）',
    form,
    { ...people, reprint: { ...reprint, reprintReason: '' } },
    vipCard,
  ],
  ['模板「工作人员证」尚未发布，请先在模板页发布', { ...form, autoTemplate: false }, people, draft],
  ['未开启规则自动匹配时，请选择一个已发布胸卡模板', { ...form, autoTemplate: false }, people, undefined],
])('%s', (text, ...draftOf) => {
  expect(() => buildBadgeExportPayload(...draftOf)).toThrow(text)
})
