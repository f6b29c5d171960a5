import { normalizeId } from '@/services/format/id.ts'
import { textOf, type Row } from '@/services/format/record.ts'

// `type` of a tab that somebody writes; the others fill themselves
export const OWN_TEXT = 0
export const OWN_LINK = 1

/** The tabs below the picture of a live room. */
interface TabType {
  type: number
  label: string
  /** What a new one is called */
  name: string
}

export const liveTabTypes: readonly TabType[] = [
  { type: OWN_TEXT, label: '自定义图文', name: '大会简介' },
  { type: 2, label: '会议日程', name: '会议日程' },
  { type: 3, label: '会议嘉宾', name: '会议嘉宾' },
  { type: 4, label: '聊天室', name: '互动讨论' },
  { type: 8, label: '直播签到', name: '直播签到' },
  { type: 5, label: '考试与问卷', name: '考核问卷' },
  { type: 7, label: '录播视频列表', name: '精彩回放' },
  { type: 6, label: '展商列表', name: '线上展厅' },
  { type: OWN_LINK, label: '自定义链接', name: '专题链接' },
]
export const liveTabPresets = [
  { key: 'academic', label: '标准学术直播', types: [0, 2, 4, 8] },
  { key: 'cme', label: '继教学时考核', types: [2, 8, 5, 4] },
  { key: 'replay', label: '录播回放展播', types: [0, 2, 7, 6] },
  { key: 'minimal', label: '极简纯享', types: [0, 2] },
]

const typeOf = (type: number) => liveTabTypes.find((one) => one.type === type)
export const liveTabTypeLabel = (type: number) => typeOf(type)?.label ?? '其他'
/** Texts and links may stand there several times. */
export const isRepeatable = (type: number) => type === OWN_TEXT || type === OWN_LINK

export type LiveTab = ReturnType<typeof toLiveTab>

export const toLiveTab = (row: Row) => ({
  id: normalizeId(row.id),
  name: textOf(row.name),
  type: Number(row.type ?? 0),
  content: typeof row.content === 'string' ? row.content : '',
})
export const newLiveTab = (type: number): LiveTab => ({ id: '', name: typeOf(type)!.name, type, content: '' })

/** What is there already keeps its words; kinds outside the preset go. */
export const applyLiveTabPreset = (tabs: readonly LiveTab[], types: readonly number[]) =>
  types.map((type) => tabs.find((tab) => tab.type === type) ?? newLiveTab(type))

/** A tab without a name would be deleted without a word. */
export const liveTabsFault = (tabs: readonly LiveTab[]) =>
  tabs.some(({ id, name, content }) => !name.trim() && (id || content.trim())) ? '请填写标签名称' : ''

export const liveTabsPayload = (tabs: readonly LiveTab[]) =>
  tabs
    .filter(({ name }) => name.trim())
    .map(({ id, name, type, content }, place) => ({
      ...(id && { id }),
      name: name.trim(),
      type,
      orderBy: 10 * (place + 1),
      content,
    }))
