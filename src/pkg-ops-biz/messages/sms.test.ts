/*
 * Covers the text message helpers in the order of a send: reading numbers, counting parts, filling
 * placeholders and planning, and then the replies that come back. They are called directly with
 * plain values, so nothing is mocked.
 */
import { expect, it } from 'vitest'
import { isUnsubscribeText, normalizeUpstreamReply, replyIntents } from './replies.ts'
import { buildManualSendPlan } from './smsPlan.ts'
import { countSmsParts, extractPlaceholderNames, measureSms, parseRecipientMobiles } from './smsTexts.ts'

const [a, b, c] = ['13800000001', '13800000002', '13800000003'] as const

// The first number comes twice, with and without spaces, and is listed once. Neither the marker
// "3." nor "+86" hides the third.
it('reads pasted numbers, each once, and counts what is none', () =>
  expect(parseRecipientMobiles(`138 0000 0001、${b}；${a}|abc,abc，\n3.+86 ${c}`)).toEqual({
    valid: [a, b, c],
    invalidCount: 2,
  }))

// The number on the example line, the foreign one and the digits within a mail address must all
// stay out, which is why `c` isn't expected.
it('texts everybody on a pasted list, but not its example', () => {
  const list = `#接龙\n例 张三 13812345678\n1. 陈一诺${a}\n2. 林知远+${b}（带家属）\n3. +49 151 12345678 a@b.cn ${c}@qq.com`
  expect(parseRecipientMobiles(list).valid).toEqual([a, b])
})

// One part holds up to 70 characters, but a longer text is split by 67: 134 is exactly two parts,
// and 135 needs a third.
it('charges by the part', () => expect([0, 70, 71, 134, 135].map(countSmsParts)).toEqual([0, 1, 2, 2, 3]))

it('finds any text between the braces, once', () =>
  expect(extractPlaceholderNames('${ name }，${会场}，${name}，${ }')).toEqual(['name', '会场']))

it('measures the texts that go out: own values first, then the fixed ones, else as written', () => {
  const draft = { sign: '云杉', content: '${name}请到${place}', mobiles: [a, b], fixed: { name: '您' } }
  // 80 characters of name push the first text past 70, so it takes two parts and the other one
  // takes one: "1~2", 3 in total. The blank `place` counts as missing and leaves its placeholder
  // standing.
  const own = new Map([[a, { name: '陈'.repeat(80), place: ' ' }]])
  expect(measureSms({ ...draft, own })).toMatchObject({
    text: expect.stringMatching(/^【云杉】陈+请到\$\{place\}$/),
    parts: '1~2',
    total: 3,
  })
  // With no recipients the own values play no part, and the total is 0.
  expect(measureSms({ ...draft, sign: '', mobiles: [], own })).toEqual({
    text: '【未选签名】您请到${place}',
    parts: '1',
    total: 0,
  })
})

// Each case gives the template's names, the fixed values, people's own values and the expected
// plan. The recipients are `a` and `b` throughout, so an entry for one of them leaves the other to
// the fixed values. `toMatchObject` checks only the fields listed.
it.each<[string, string[], Record<string, string>, [string, Record<string, string>][], object]>([
  ['no placeholders', [], {}, [[a, { x: '1' }]], { mode: 'mobiles', templateParam: '{}' }],
  ['all alike', ['x'], { x: ' 1 ' }, [], { mode: 'mobiles', templateParam: '{"x":"1"}' }],
  ['a missing value', ['x', 'y'], { x: '1' }, [], { message: '请填写模板变量：y', unmatchedCount: 2 }],
  [
    'typed numbers among those with values',
    ['x'],
    {},
    [[a, { x: '1' }]],
    { message: '接收列表含 1 位手动/勾选号码，请补全兜底变量：x', missingVars: ['x'] },
  ],
  [
    'somebody without a value',
    ['x', 'y'],
    { x: '1' },
    [
      [a, { x: '2', y: '3' }],
      [b, { y: ' ' }],
    ],
    { message: `号码 ${b} 缺少变量 y，请填写固定兜底变量`, missingVars: ['y'], unmatchedCount: 0 },
  ],
  [
    'own values before fixed ones',
    ['x'],
    { x: '1' },
    [[b, { x: '2' }]],
    {
      mode: 'rows',
      personalizedCount: 1,
      fallbackCount: 1,
      rows: [
        { mobile: a, params: { x: '1' } },
        { mobile: b, params: { x: '2' } },
      ],
    },
  ],
])('plans a send with %s', (_what, templateVars, fixedParamMap, own, plan) =>
  expect(
    buildManualSendPlan({
      validMobiles: [a, b],
      templateVars,
      fixedParamMap,
      aiResolvedRowsMap: new Map(own),
    }),
  ).toMatchObject(plan),
)

it('takes a reply for what it says, unless an AI knows better', () => {
  expect(['td', '退订123', '您好，别发！', 'outdated', '不退订'].map(isUnsubscribeText)).toEqual([
    true,
    true,
    true,
    false,
    false,
  ])
  const labelsOf = (reply: object) =>
    replyIntents(normalizeUpstreamReply({ ...reply })).map(({ label }) => label)
  // The labels come in the order in which `replyIntents` tests for them, not in that of the words.
  expect(labelsOf({ content: 'TD 不去了' })).toEqual(['请假', 'TD 退订'])
  expect(labelsOf({ content: 'TD', intentType: 'QUERY' })).toEqual(['会务咨询'])
  expect(labelsOf({ content: 'TD', intentLabel: '其他' })).toEqual(['其他'])
})
