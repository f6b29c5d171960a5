/*
 * Holds a channel's price stages while they are edited: makes them from a record or a preset, adds
 * and removes them, sums them up in one line and checks them for saving. Lists aren't changed in
 * place, so the caller has to keep the one that is returned. Order carries meaning, and the last
 * stage has no end time, which both withoutStage and validatePriceTiers enforce. The only shared
 * state is the counter behind the ids of new stages.
 */
import { addDays, formatDay } from '@/services/format/date.ts'
import { readNumber, round2 } from '@/services/format/number.ts'
import { firstProblem } from '@/services/format/words.ts'
import { normalizeDateTimeText, parsePriceTiers, type PriceTier } from '../prices/channelPrice.ts'

/** A stage that is being written: known by the name it began with, wherever a colleague moves it */
export interface StageForm extends PriceTier {
  id: string
}

/**
 * Counts on across all forms, so two new stages don't share an id while the module stays loaded.
 */
let lastNew = 0
const newStage = (stage: Partial<PriceTier>): StageForm => ({
  name: '',
  price: '',
  endTime: '',
  maxNumber: '',
  ...stage,
  id: `new-${++lastNew}`,
})

export const toStageForms = (...channel: Parameters<typeof parsePriceTiers>): StageForm[] =>
  parsePriceTiers(...channel).map((tier, n, all) => {
    // Only a repeated name takes its position into the id: A, B, A become "A", "B" and "A-3". A
    // stage with a name of its own keeps its id when it is moved.
    const isFirst = all.findIndex(({ name }) => name === tier.name) === n
    return { ...tier, id: isFirst ? tier.name : `${tier.name}-${n + 1}` }
  })

const presets = {
  two_stage: [
    { name: '早鸟价', above: 0, days: 7, maxNumber: '50' },
    { name: '标准价', above: 50 },
  ],
  four_stage: [
    { name: '超早鸟', above: 0, days: 7, maxNumber: '30' },
    { name: '早鸟价', above: 50, days: 14, maxNumber: '50' },
    { name: '标准价', above: 100, days: 21, maxNumber: '100' },
    { name: '现场/晚鸟', above: 150 },
  ],
}

export function makeTierPreset(kind: keyof typeof presets, price: string, today = formatDay()): StageForm[] {
  // Empty, zero and negative prices all start from 100. With 80 the four stages cost 80.00,
  // 130.00, 180.00 and 230.00.
  const first = Math.max(0, readNumber(price) || 0) || 100
  return presets[kind].map(({ name, above, days, maxNumber = '' }: (typeof presets)['four_stage'][number]) =>
    newStage({
      name,
      maxNumber,
      price: (first + above).toFixed(2),
      endTime: days ? `${addDays(today, days)} 23:59:59` : '',
    }),
  )
}

/** Before the last one, and a week after the one before it */
export function withNewStage(stages: StageForm[]): StageForm[] {
  // The new stage goes in after the last but one, so that one's end is the base. A single stage
  // has no such neighbour, hence the check of the length.
  const end = stages.length > 1 && addDays(stages.at(-2)!.endTime, 7)
  const made = newStage({ name: `阶段${stages.length}`, endTime: end ? `${end} 23:59:59` : '' })
  return stages.toSpliced(-1, 0, made)
}

/** The last stage holds until registration ends. */
export const withoutStage = (stages: StageForm[], id: string): StageForm[] =>
  stages
    .filter((stage) => stage.id !== id)
    .map((stage, n, { length }) => (n === length - 1 ? { ...stage, endTime: '' } : stage))

/** "早鸟价(¥100.00/限50人·止05-08 23:59) → 标准价(¥150.00·兜底)" */
export const summarizePriceTiers = (tiers: readonly PriceTier[]) =>
  tiers
    .map(({ name, price, endTime, maxNumber }, n) => {
      // Replaces a leading ¥ or puts one in front, so "80" and "¥80" both give "¥80".
      const costs = price ? price.replace(/^¥?/, '¥') : '待定价'
      const limit = maxNumber && `/限${maxNumber}人`
      const ends = endTime ? `止${endTime.slice(5, 16)}` : '满额切'
      return `${name || `阶段${n + 1}`}(${costs}${limit}·${n === tiers.length - 1 ? '兜底' : ends})`
    })
    .join(' → ')

interface Checked {
  /** What has to be put right first */
  error?: string
  /** As they are stored */
  tiers?: { name: string; price: number; endTime: string | null; maxNumber: number | null }[]
  /** It can be saved all the same. */
  warning?: string
}

export function validatePriceTiers(stages: readonly StageForm[], now = new Date()): Checked {
  if (stages.length < 2) return { error: '阶梯切价模式至少需要配置 2 个价格阶段' }
  // An end time left on the last stage is dropped, not reported.
  const read = stages.map((stage, n) => ({
    name: stage.name.trim(),
    price: readNumber(stage.price),
    endTime: n < stages.length - 1 ? normalizeDateTimeText(stage.endTime) : '',
    maxNumber: readNumber(stage.maxNumber, { whole: true }),
  }))
  for (const [n, { name, price, endTime, maxNumber }] of read.entries()) {
    // Stages that end by head count alone are skipped: if A ends on 05-01 and B has only a limit,
    // C is still compared with A. Comparing texts works because normalized dates sort by time.
    const earlier = read.slice(0, n).findLast((stage) => stage.endTime)?.endTime ?? ''
    const isLast = n === read.length - 1
    const problems: [unknown, string][] = [
      [price === null || !(price >= 0), '价格必须为大于等于 0 的数字'],
      [maxNumber !== null && !(maxNumber > 0), '名额限制必须为大于 0 的整数（不限名额请留空）'],
      [!isLast && !stages[n]!.endTime && !maxNumber, '必须设置截止时间或名额限制（时量双控，先到为准）'],
      [!isLast && stages[n]!.endTime && !endTime, '截止时间格式不正确（示例：2026-12-31 23:59:59）'],
      [endTime && endTime <= earlier, '截止时间必须晚于上一阶段截止时间'],
    ]
    const fault = firstProblem(problems)
    // The name is checked first, as the other messages quote it.
    if (!name) return { error: `请填写第 ${n + 1} 阶段名称` }
    if (fault) return { error: `【${name}】${fault}` }
  }
  const tiers = read.map(({ price, endTime, ...stage }) => ({
    ...stage,
    price: round2(price!),
    endTime: endTime || null,
  }))
  // An end equal to the present second already counts as over.
  const isOver = !!tiers[0]!.endTime && tiers[0]!.endTime <= normalizeDateTimeText(now)
  return { tiers, warning: isOver ? '当前首个阶段已过截止时间，保存后将立即按后续生效阶段执行' : '' }
}
