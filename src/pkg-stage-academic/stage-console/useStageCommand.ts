import { reactive } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { Outdated } from '@/components/useAction.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { sendStageReviewCommand } from '@/services/api/stage.ts'
import { toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import { talkOf, type LiveWallHall } from './liveWall.ts'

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

interface StageCommand {
  placeId: string
  hall: string
  type: CommandType
  level: (typeof commandLevels)[number]['value']
  text: string
}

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

interface Wall {
  value?: { halls: LiveWallHall[] }
  error: unknown
  reload: (how: { quiet: true }) => Promise<boolean>
}

export function useStageCommand(page: PageState, wall: Wall) {
  /** What the hall was at when the sheet opened, or as it was told since */
  let talk = ''

  /** A word to the lectern is meant for who stands there: the next one hears it only if it's sent again. */
  async function checkTalk(placeId: string) {
    if (!(await wall.reload({ quiet: true }))) throw wall.error
    const hall = wall.value?.halls.find((one) => one.placeId === placeId)
    const now = hall ? talkOf(hall) : talk
    if (now === talk) return
    talk = now
    throw new Outdated(`会场现为${now}，请核对后再下发`)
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
      talk = talkOf(hall)
      form.open('', commandFor(hall, ...command))
    },
  })
}
