/*
 * Checks the exhibitor rules that need no page or server: what a row becomes, how it is scored and
 * searched, what is saved, and how translations are planned and unwrapped. Most cases build their
 * input with `toExhibitor` or `toExhibitorForm` from partial rows, so they also show that missing
 * fields are allowed.
 */
import { describe, expect, it, test } from 'vitest'
import { filterExhibitors, scoreExhibitorProfile, toExhibitor } from './exhibitor.ts'
import { buildExhibitorSaveBody, exhibitorFault, toExhibitorForm } from './exhibitorForm.ts'
import { cleanTranslatedText, planTranslationTasks } from './translation.ts'

// A figure from the server wins even when it is 0, since only an empty text counts as unset.
// Otherwise the two counts are added and cut at 0: 5 - 20 gives 0.
test.each([
  ['real and added ones', { viewCount: 1200, virtualViewCount: '300' }, 1500],
  ['what the server wants shown', { viewCount: 1200, displayViewCount: 0 }, 0],
  ['an empty text is no wish', { viewCount: 5, displayViewCount: '' }, 5],
  ['never below 0', { viewCount: 5, virtualViewCount: -20 }, 0],
])('views that attendees see: %s', (_what, row, views) => {
  expect(toExhibitor(row).views).toBe(views)
})

// Six parts make up the percentage: logo and brief are 2 of 6, hence 33; English alone is 1 of 6,
// hence 17. `isComplete` looks at logo and brief only.
test('a logo and a brief make a profile complete; a film alone is an introduction', () => {
  const score = scoreExhibitorProfile(toExhibitor({ picUrl: 'a.png', brief: '导管' }))
  expect(score).toEqual({ isComplete: true, percent: 33, hasAnyEn: false, enReadyCount: 0 })
  const english = { contentEn: '<p><video src="a.mp4"></video></p>', content: '<p>&nbsp;</p>' }
  expect(scoreExhibitorProfile(toExhibitor(english))).toMatchObject({ enReadyCount: 1, percent: 17 })
})

test('a search looks at both languages and the contact, within a level', () => {
  const all = [
    toExhibitor({ id: 1, name: '云杉', nameEn: 'Yunshan Devices', isBig: '1' }),
    toExhibitor({ id: 2, name: '松岭', briefEn: 'imaging devices', mobile: '138' }),
  ]
  // An empty level lets both kinds through; "0" also finds the second one, whose row says nothing
  // of a level.
  const found = (name: string, isBig = '') => filterExhibitors(all, { name, isBig }).map(({ id }) => id)
  expect([found(' DEVICES '), found('devices', '0'), found('138'), found('', '1')]).toEqual([
    ['1', '2'],
    ['2'],
    ['2'],
    ['1'],
  ])
})

describe('saving', () => {
  it('sends the fields of the form, and no figures of the server', () => {
    const sent = { id: 7, name: ' 云杉 ', isBig: 1, paixu: 3, viewCount: 99, content: ' <p>a</p> ' }
    // The typed texts replace what came from the row: "12 次" is read as 12, and "-4" ends at 0.
    const form = { ...toExhibitorForm(sent), virtualViewText: '12 次', paixuText: '-4' }
    const body = buildExhibitorSaveBody(form, '1001', sent)
    expect(body).toMatchObject({
      id: '7',
      name: '云杉',
      virtualViewCount: 12,
      paixu: 0,
      content: ' <p>a</p> ',
    })
    expect(body).not.toHaveProperty('viewCount')
  })
  it('wants a Chinese name, and a link that is one', () => {
    const faultOf = (row: object) => exhibitorFault(toExhibitorForm({ ...row }))
    expect(faultOf({ nameEn: 'A' })).toBe('请填写中文展商名称')
    expect(faultOf({ name: '甲', url: 'www.a.example' })).toMatch(/^企业外链请以/)
    expect(faultOf({ name: '甲', url: 'HTTPS://a.example' })).toBe('')
  })
})

describe('translating', () => {
  // The introduction is blank once its markup is ignored, so it gets no task although an English
  // one exists.
  it('takes what has a Chinese text, and knows what would be written over', () => {
    const form = toExhibitorForm({
      name: '甲',
      nameEn: 'A',
      content: '<p> </p>',
      contentEn: 'x',
      brief: '乙',
    })
    const tasks = planTranslationTasks(form).map(({ key, hasExistingTarget }) => [key, hasExistingTarget])
    expect(tasks).toEqual([
      ['name', true],
      ['brief', false],
    ])
  })

  // Only a pair around the whole text goes, so `"A" and "B"` loses just its outer marks and a lone
  // one stays. In the last case the opening fence takes the line break with it, and the closing
  // one is then removed.
  it.each([
    ['```text\nA & B\n```', 'A & B'],
    ['“A”', 'A'],
    ['"A" and "B"', 'A" and "B'],
    ['"A', '"A'],
    ['""', ''],
    ['```\n```', ''],
  ])('unwraps a text: %j', (reply, text) => expect(cleanTranslatedText(reply)).toBe(text))
})
