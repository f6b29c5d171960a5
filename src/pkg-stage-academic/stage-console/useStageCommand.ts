/*
 * Lets staff send a short message to a hall, to its lectern or its director. `open` remembers the
 * talk they see on the wall and fills the form; on saving, a message to the lectern first has that
 * talk compared with a fresh wall answer. If it has changed, the sending stops with a notice.
 * `open` must come before a save, as it sets what the check compares with.
 */
import { reactive } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { Outdated } from '@/components/useAction.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { useSeen } from '@/components/useSeen.ts'
import { once } from '@/services/api/options.ts'
import { getStageReviewLiveWall, sendStageReviewCommand } from '@/services/api/stage.ts'
import { toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import { optionsOf } from '@/services/request.ts'
import { talkOf, toLiveWall, type LiveWallHall } from './liveWall.ts'

/** A word to whoever stands at the lectern, or sits at a hall's console. */
export const commandTypes = {
  LECTERN_PROMPTER: { label: '讲台提词', level: 'INFO' },
  DIRECTOR_ALERT: { label: '导播提醒', level: 'URGENT' },
} as const
type CommandType = keyof typeof commandTypes

export const commandLevels = [
  { value: 'INFO', label: '常规提示' },
  { value: 'WARN', label: '重要提醒' },
  { value: 'URGENT', label: '紧急置顶' },
] as const

export const quickTexts = [
  '讲者已超时，请礼貌提示收尾！',
  '下一位专家已在台下候场，请准备切屏',
  '请立即开启医学防盗水印',
  '当前环节顺延 5 分钟',
  '热备异常告警：请立即检查备用播控机连接与同步状态！',
]

/**
 * `hall` is the name for the confirmation; it isn't part of the command that is sent.
 */
interface StageCommand {
  placeId: string
  hall: string
  type: CommandType
  level: (typeof commandLevels)[number]['value']
  text: string
}

/**
 * The level starts from the type: INFO for the lectern, URGENT for the director.
 */
const commandFor = (
  hall?: LiveWallHall,
  type: CommandType = 'LECTERN_PROMPTER',
  text = '',
): StageCommand => ({
  placeId: hall?.placeId ?? '',
  hall: hall?.name ?? '',
  type,
  level: commandTypes[type].level,
  text,
})

const PATIENCE = 3000 // ms: whoever speaks goes on meanwhile

export function useStageCommand(page: PageState, wall: { reload: (how: { quiet: true }) => unknown }) {
  /** A word to the lectern is meant for who stands there: the next one hears it only if it's sent again. */
  const talk = useSeen(
    async (placeId: string) => {
      // Capped at 3 s, so a slow answer holds up the message no longer than that before the check
      // fails.
      const at = optionsOf(page.at, once, { timeout: PATIENCE })
      const { data = {} } = await getStageReviewLiveWall(page.activityId, at)
      const hall = toLiveWall(data).halls.find((one) => one.placeId === placeId)
      return hall && talkOf(hall)
    },
    (seen, now) => (seen === now ? '' : `会场现为${now}，请核对后再下发`),
  )
  /** Staff know that nobody could tell who speaks: now they look for themselves */
  let unchecked = false

  async function checkTalk(placeId: string) {
    // After one failed check the next attempt passes without asking.
    if (unchecked) return
    try {
      await talk.check(placeId)
    } catch (error) {
      // A talk that really changed is passed on as it is; counting it as a failed check would let
      // the second attempt through.
      if (error instanceof Outdated) throw error
      unchecked = true
      throw new Outdated('未能核对会场当前讲者，再次下发将直接推送')
    }
  }

  const form = useRecordForm({
    name: '提醒内容',
    toForm: () => commandFor(),
    wrong: ({ text }) => (text.trim() ? '' : '请输入提醒内容'),
    ask(): HostModalOptions {
      const { hall, type, text } = form.value!
      return {
        title: `确认下发${commandTypes[type].label}`,
        content: `将向「${hall}」推送：${text.trim().slice(0, 48)}`,
      }
    },
    async save({ placeId, type, level, text }) {
      if (type === 'LECTERN_PROMPTER') await checkTalk(placeId)
      const command = { activityId: page.activityId, placeId, commandType: type, level, text: text.trim() }
      await sendStageReviewCommand(command, page.at)
      toastSuccess('指令已毫秒级推送至会场')
    },
    failed: '指令下发失败',
    unsure: '上一条指令未收到回执，可能已经送达。',
    reload: wall.reload,
  })

  return reactive({
    form,
    open(hall: LiveWallHall, ...command: [type: CommandType, text?: string]) {
      talk.saw(talkOf(hall))
      // Permission to skip the check doesn't carry over to the next message.
      unchecked = false
      form.open('', commandFor(hall, ...command))
    },
  })
}
