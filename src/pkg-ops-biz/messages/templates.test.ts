/*
 * Checks the pure functions behind SMS templates, AI-found audiences and WeChat template messages.
 * Nothing is mocked and no request is sent: each case hands in plain values and compares what
 * comes back. Many inputs pack several edge cases into one value, so a changed expectation may
 * concern just one piece of it.
 */
import { expect, it } from 'vitest'
import { normalizeSmsAudienceResult } from './audience.ts'
import {
  extractTemplateVars,
  findForbiddenSmsChars,
  guessTemplateVarRule,
  measureSmsTemplateLength,
  resolveTemplateAuditState,
  templateBody,
  wrongInTemplate,
} from './smsTemplates.ts'
import {
  buildWxTemplateFields,
  parseTemplateLogFields,
  renderWxTemplatePreview,
  toPushLog,
  toWxTemplate,
  wrongInWxPush,
} from './wxTemplates.ts'

it('knows the variables, signs and lengths that the provider accepts', () => {
  // The backslashes keep `${` literal inside the template string. "1st" starts with a digit, "a-b"
  // holds a hyphen and 31 letters are one too many, so these three drop out; the second "name" is
  // a repeat.
  expect(extractTemplateVars(`\${name}\${1st}\${a-b}\${time}\${name}\${${'x'.repeat(31)}}`)).toEqual([
    'name',
    'time',
  ])
  // Exactly eight signs are expected. The backslash would be the ninth and falls to the limit, and
  // the last "【" is a repeat.
  expect(findForbiddenSmsChars('您好，${name}！【a·b】😀[x]|^\\【')).toEqual([...'【·】😀[]|^'])
  // "${a-b}" is no valid variable, yet it passes, as its signs are allowed one by one.
  expect(findForbiddenSmsChars('${a-b} 50% ￥9～')).toEqual([])
  // The sign takes 5 with or without its own brackets: 5 + 65 = 70 still fits one part, 5 + 66 =
  // 71 needs two.
  expect(
    [
      ['ABC', ''],
      ['【ABC】', 'x'.repeat(65)],
      ['ABC', 'x'.repeat(66)],
    ].map(([sign, text]) => measureSmsTemplateLength(sign!, text!)),
  ).toEqual([
    { totalLen: 5, parts: 0 },
    { totalLen: 70, parts: 1 },
    { totalLen: 71, parts: 2 },
  ])
  // "hotelName" and "payTime" each fit two patterns and pin down the order of the guesses.
  expect(['hotelName', 'payTime', 'roomNo', 'orgId', 'x'].map(guessTemplateVarRule)).toEqual([
    'name',
    'time',
    'address',
    'unit_name',
    'others',
  ])
  expect(
    [' pass ', 2, '', 'AUDIT_STATE_INIT'].map((state) => resolveTemplateAuditState(state).label),
  ).toEqual(['已通过', '已驳回', '审核中', '审核中'])
})

it('applies with a type for each variable, chosen or guessed', () => {
  // The blanks around the name have to go, and the rule for `gone` must not be sent, as the text
  // has no such variable.
  const draft = {
    templateType: 1,
    relatedSignName: '云杉',
    templateName: ' 入场 ',
    templateContent: '${name}请到${seat}',
    rules: { seat: 'others', gone: 'time' },
    applySceneContent: '',
  }
  expect(wrongInTemplate(draft)).toBe('')
  expect(wrongInTemplate({ ...draft, templateContent: '【云杉】您好' })).toMatch('（【、】）')
  expect(templateBody(draft)).toMatchObject({
    templateName: '入场',
    templateRule: '{"name":"name","seat":"others"}',
  })
})

it('keeps the first values of each number that an AI finds', () => {
  const row = (mobile: string, name: unknown) => ({ mobile, params: { name } })
  // Two people remain of five entries: null and the number "12" are dropped, and the fourth
  // repeats the first once trimmed, so 甲 stays and 丙 goes. The last has no params and gets an
  // empty object.
  const sendRows = [
    row('13800000001', '甲'),
    null,
    row('12', '乙'),
    row(' 13800000001 ', '丙'),
    { mobile: '13800000002' },
  ]
  expect(normalizeSmsAudienceResult({ sendRows, billing: {} })).toMatchObject({
    rawCount: 2,
    finalSendableCount: 2,
    balanceEnough: true,
    estimatedCostYuan: '0.00',
    rows: [row('13800000001', '甲'), { mobile: '13800000002', params: {} }],
  })
})

it('fills a WeChat message with what was kept, and names what is missing', () => {
  const content = '{{time.DATA}}在{{place.DATA}}，{{time.DATA}}'
  // "$&" means "the whole match" in a replacement string, so this value shows whether it's put in
  // literally. The 3 at the end is no field and has to be skipped.
  const data = '[{"name":"extra","value":1,"color":"#fff"},{"name":"place","value":"$&厅"},3]'
  const fields = buildWxTemplateFields({ content, data })
  expect(fields.map(({ name, value, color }) => [name, value, color])).toEqual([
    ['time', '', '#173177'],
    ['place', '$&厅', '#173177'],
    ['extra', '1', '#fff'],
  ])
  // A field without a value leaves its placeholder standing in the preview.
  expect(renderWxTemplatePreview(content, fields)).toBe('{{time.DATA}}在$&厅，{{time.DATA}}')
  const push = { fields, url: '', miniAppid: 'wx1', miniPath: '' }
  expect(wrongInWxPush(push)).toBe('请填写模板字段「time」的发送内容')
  // `push` holds this same array, so filling the field here lets the next check get past it to the
  // pairing of AppID and path.
  fields[0]!.value = '9 点'
  expect(wrongInWxPush(push)).toBe('跳转小程序时，小程序 AppID 与页面路径需成对填写')
  // An undefined status counts as active, but null doesn't.
  expect([undefined, true, null, 0, '', '0', 1].map((status) => toWxTemplate({ status }).active)).toEqual([
    true,
    true,
    false,
    false,
    false,
    false,
    true,
  ])
})

// An empty result counts as arrived. "未成功" contains "成功", so looking for that word alone would get
// it wrong.
it.each([
  ['', true],
  ['OK', true],
  ['发送成功', true],
  ['未成功', false],
  ['user refused', false],
])('takes a push that ended in "%s" for arrived: %s', (sendResult, arrived) =>
  expect(toPushLog({ sendResult }).arrived).toBe(arrived),
)

// Covers text that isn't JSON, objects, arrays and a bare number. Blank values, objects without a
// `value` and entries that aren't objects yield no line.
it.each([
  ['not JSON', [{ label: '内容', value: 'not JSON' }]],
  [
    '{"thing1":{"value":"年会"},"time2":" ","x":{"y":1},"n":3}',
    [
      { label: 'thing1', value: '年会' },
      { label: 'n', value: '3' },
    ],
  ],
  [[{ key: 'k', value: 'v' }, { name: 'empty' }, 'x'], [{ label: 'k', value: 'v' }]],
  [0, []],
])('reads the log of a push: %j', (data, lines) => expect(parseTemplateLogFields(data)).toEqual(lines))
