/*
 * Holds the choices and defaults for generating sign numbers, turns typed settings into a request,
 * and previews the format. Number fields stay text while they are edited; numbersOf alone converts
 * them, for both the request and the example, so the two agree. In the request its results are
 * spread after the settings and thereby replace the typed strings.
 */
import { paidWord } from '@/services/format/labels.ts'
import { clamp, readNumber } from '@/services/format/number.ts'

/** How sign numbers are given out; the backend does it. */
export const signNoModes = [
  { value: 'sequence', label: '顺序号' },
  { value: 'seat', label: '排-座号' },
  { value: 'table', label: '分桌号' },
  { value: 'template', label: '自定义' },
] as const

export const signNoScopes = [
  { value: 'valid', label: `仅${paidWord}（推荐）` },
  { value: 'all_active', label: '全部有效（含待付）' },
] as const

export const signNoOverwriteModes = [
  {
    value: 'fill_empty',
    label: '仅补空白（续编）',
    says: '当前为「仅补空白」模式，将保留已有序号并为新增人员自动续编。',
  },
  {
    value: 'overwrite_all',
    label: '全部重排覆盖',
    says: '当前为「全部重排覆盖」模式，将重设范围内全部人员的签到序号（不覆盖人工备注）。',
  },
] as const

export const signNoSortOptions = [
  { value: 'create_on_asc', label: '按报名时间正序（先报先排）' },
  { value: 'pay_time_asc', label: '按付款时间正序（先付先排）' },
  { value: 'unit_group', label: '按工作单位聚合（同单位相邻）' },
  { value: 'contact_pinyin', label: '按姓名拼音 A-Z 排序' },
  { value: 'channel_then_time', label: '按报名通道分组 + 报名时间' },
] as const

export const signNoPlaceholders = ['{序号}', '{通道}', '{单位}', '{姓名}'] as const
/**
 * Serves both as the starting template and as the example's fallback when the field is blank.
 */
const TEMPLATE = '{通道}-{序号}'

/**
 * Derives the allowed values from an option list, so a new option widens the type of its setting
 * without a second edit.
 */
type ValueOf<Options extends readonly { value: string }[]> = Options[number]['value']

/** Numbers as they are typed. Those of a mode that isn't chosen keep their values, and are sent too. */
export const newSignNoSettings = () => ({
  scope: 'valid' as ValueOf<typeof signNoScopes>,
  mode: 'sequence' as ValueOf<typeof signNoModes>,
  overwriteMode: 'fill_empty' as ValueOf<typeof signNoOverwriteModes>,
  sortBy: 'create_on_asc',
  prefix: '',
  suffix: '',
  startNumber: '1',
  padLength: '3',
  groupByChannel: false,
  areaPrefix: '',
  startRow: '1',
  seatsPerRow: '20',
  seatPadLength: '2',
  tablePrefix: '第',
  startTable: '1',
  seatsPerTable: '10',
  tablePadLength: '2',
  includeSeatInTable: true,
  templateText: TEMPLATE,
})
export type SignNoGeneratorSettings = ReturnType<typeof newSignNoSettings>

/** An empty field, a word and 0 count as `absent`. */
function whole(typed: string, absent = 1, most = Infinity) {
  // `||` replaces both NaN and 0 before rounding. Then "2.8" becomes 2, while "-3" and "0.5" are
  // lifted to 1 by the clamp. The result is always a whole number of at least 1, provided `absent`
  // and `most` are.
  const number = readNumber(typed) || absent
  return clamp(Math.floor(number), 1, most)
}

/**
 * The fallbacks repeat the defaults of newSignNoSettings except for `padLength`: cleared, it
 * becomes 1, which means no padding, rather than 3. Widths are capped at 6 for running numbers and
 * 4 for seats and tables.
 */
const numbersOf = (settings: SignNoGeneratorSettings) => ({
  startNumber: whole(settings.startNumber),
  padLength: whole(settings.padLength, 1, 6),
  startRow: whole(settings.startRow),
  seatsPerRow: whole(settings.seatsPerRow, 20),
  seatPadLength: whole(settings.seatPadLength, 2, 4),
  startTable: whole(settings.startTable),
  seatsPerTable: whole(settings.seatsPerTable, 10),
  tablePadLength: whole(settings.tablePadLength, 2, 4),
})

/** `preview`: the backend only answers what it would write. */
export const buildSignNoRequest = (
  activityId: string,
  settings: SignNoGeneratorSettings,
  preview: boolean,
  channelIds: readonly string[],
) => ({
  activityId,
  preview,
  ...settings,
  ...numbersOf(settings),
  templateText: settings.templateText.trim(),
  channelOrder: channelIds,
  // Fields that the backend wants, though nobody sets them here
  orderIds: [],
  continuousAcrossChannels: false,
  channelPrefixes: {},
  tailUnitKeyword: '',
})

/**
 * Pads but never cuts: 7 with width 3 gives 007, and 1000 stays 1000.
 */
const padSignNo = (value: number, width: number) => String(value).padStart(width, '0')

/** What the first numbers will look like */
export function signNoFormatExample(settings: SignNoGeneratorSettings): string {
  const { mode, prefix, suffix, areaPrefix, tablePrefix, includeSeatInTable, templateText } = settings
  const numbers = numbersOf(settings)
  // `n` counts from 0, so a start of 12 with width 3 gives 012, 013 and 014.
  const running = (n: number) => padSignNo(numbers.startNumber + n, numbers.padLength)
  const table = `${tablePrefix}${padSignNo(numbers.startTable, numbers.tablePadLength)}桌`
  // Made-up people for the template example; their position in the list also supplies the running
  // number.
  const people = [
    ['云杉市第一人民医院', '林知远'],
    ['青禾县人民医院', '周可心'],
  ] as const
  // Functions rather than finished texts, so that only the chosen mode is worked out.
  const examples = {
    sequence: () => [0, 1, 2].map((n) => prefix + running(n) + suffix),
    seat: () =>
      [1, 2].map((seat) => `${areaPrefix}${numbers.startRow}排${padSignNo(seat, numbers.seatPadLength)}座`),
    // Without seats in the number, both entries are the same table, as everybody at it shares one
    // number.
    table: () => ['-01号', '-02号'].map((seat) => table + (includeSeatInTable ? seat : '')),
    template: () =>
      people.map(([unit, name], n) =>
        (templateText.trim() || TEMPLATE)
          .replaceAll('{序号}', running(n))
          .replaceAll('{通道}', '主通道')
          .replaceAll('{单位}', unit)
          .replaceAll('{姓名}', name),
      ),
  }
  return `${examples[mode]().join(', ')} ...`
}
