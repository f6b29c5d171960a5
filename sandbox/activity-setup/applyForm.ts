/*
 * Holds the questions each channel asks and the answers people gave. Most of a form is a list of
 * plain fields, but the extra questions are packed as JSON into a single entry. `answers` starts
 * with the people of the delegates' channel and takes in others as they are registered.
 */
import { people } from '../ops-biz/applyOrders.ts'
import { records } from '../core.ts'
import { pictureOf } from '../stage-academic/experts.ts'

/** What a channel asks beside name and number, and what people answered. */
const [DELEGATES, GRASSROOTS] = [11, 12]

/**
 * The diet is asked only of those who come to the dinner. Options are separated by the ASCII
 * comma; "素食、清真" is one option. The order numbers follow the position: 10, 20, 30.
 */
const questions = [
  {
    fieldKey: 'dinner',
    finalName: '晚宴',
    type: 1,
    required: 1,
    selectData: '参加,不参加',
    defaultValue: '参加',
  },
  {
    fieldKey: 'diet',
    finalName: '餐食要求',
    type: 2,
    required: 1,
    selectData: '素食、清真,无糖,常规',
    showCondition: { fieldKey: 'dinner', fieldName: '晚宴', operator: 'in', values: ['参加'] },
  },
  {
    fieldKey: 'certificate',
    finalName: '学会证书',
    type: 8,
    required: 0,
    selectData: '',
    placeholder: '证书编号，或图片的链接',
  },
].map((question, n) => ({ ...question, paixu: 10 * (n + 1) }))

/**
 * An optional field of type 0 unless `rest` overrides it.
 */
const field = (applyConfigFieldName: string, finalName: string, rest = {}) => ({
  applyConfigFieldName,
  finalName,
  type: 0,
  required: 0,
  ...rest,
})
const forms: Record<number, object[]> = {
  [DELEGATES]: [
    field('hospitalLevel', '医院等级', { type: 1, required: 1, selectData: '三级,二级,一级及以下' }),
    { id: 1101, type: 3, extra: JSON.stringify(questions) },
  ],
  [GRASSROOTS]: [
    field('unit', '单位', { required: 1 }),
    field('email', '电子邮箱'),
    field('area', '县区', { required: 1 }),
  ],
}
/** As the server keeps a channel's form: the extra questions stand in the entry of type 3. */
export const formOf = (channelId: number) => forms[channelId] ?? []

interface Answer {
  fieldKey: string
  value: string
  /**
   * Answers carry the whole question along, not just its key and value.
   */
  [field: string]: unknown
}
/**
 * By the contact's name. A question without an entry here is answered with "".
 */
const given: Record<string, Record<string, string>> = {
  苏晓棠: { dinner: '参加', diet: '素食、清真,无糖', certificate: pictureOf('苏晓棠 学会证书') },
  唐嘉木: { dinner: '不参加' },
}

/** By `activityUserId` */
export const answers = records(
  () =>
    new Map<number, Answer[]>(
      people.value
        .filter(({ channelId }) => channelId === DELEGATES)
        .map(({ id, contact }) => [
          id,
          questions.map((question) => ({ ...question, value: given[contact]?.[question.fieldKey] ?? '' })),
        ]),
    ),
)
