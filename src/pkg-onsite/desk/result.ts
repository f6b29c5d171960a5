import type { IconName } from '@/services/icons.ts'

/** How a scan ended. One word says it at arm's length, with a colour and a drawing. */
export const looks = {
  passed: { word: '通过', tone: 'ok', icon: 'check' },
  left: { word: '签退', tone: 'ok', icon: 'check' },
  repeated: { word: '重复', tone: 'warn', icon: 'alert' },
  refused: { word: '拒绝', tone: 'danger', icon: 'alert' },
  /** No reply: kept on the device, nobody has said yes yet */
  kept: { word: '暂存', tone: 'hold', icon: 'alert' },
  /** Kept, and taken meanwhile: whether as the guest's first is not known */
  sent: { word: '补传', tone: 'warn', icon: 'alert' },
  /** The reply was lost: perhaps it was done */
  unknown: { word: '待查', tone: 'hold', icon: 'alert' },
  /** Turned away on its way to the backend: it wasn't done */
  busy: { word: '重试', tone: 'hold', icon: 'alert' },
  /** The reply takes long; the card of the guest before must not stand for this one */
  checking: { word: '核验', tone: 'wait', icon: 'clock' },
} satisfies Record<string, { word: string; tone: string; icon: IconName }>

/** A poster's code is a long link: whole, it would push the camera away, or take minutes to be said */
export const brief = (text: string) => text.replace(/([!-~]{20})[!-~]{5,}/g, '$1…')

/** The colours of its screen */
export const fieldOf = ({ kind }: DeskResult) => {
  const { tone } = looks[kind]
  return {
    '--field': `var(--${tone}-field)`,
    '--on': `var(--${tone}-on)`,
    colorScheme: 'only light', // phones that darken every page would write white on yellow
  }
}

export interface DeskResult {
  kind: keyof typeof looks
  /** The whole outcome in a line */
  title: string
  /** The guest; for a refusal its reason */
  name: string
  /** Who and what, where there is only one line; the name unless given */
  line?: string
  /** Below the name */
  unit?: string
  /** The weightiest first */
  facts?: string[]
  mobile?: string
  note?: string
  place?: string
  /** "HH:mm:ss" */
  time: string
  /** Staff did it by hand and saw it happen: begins folded */
  quiet?: boolean
  /** Of a guest who has walked on, or shown once more: what staff have folded stays folded */
  late?: boolean
  /** Its id in the offline queue, for one that got no answer: the card follows it */
  keptAs?: string
}
