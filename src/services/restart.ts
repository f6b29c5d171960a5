import { isHalfWritten } from '@/platform/pages.ts'
import { reloadApp } from '@/platform/runtime.ts'
import { hostDialog } from './feedback.ts'

/** Asked before the app starts anew: what is half-written, on whichever page, would be gone. */
export const mayRestart = async () =>
  !isHalfWritten() ||
  (await hostDialog.confirm({
    title: '放弃未保存的内容',
    content: '应用将重新打开，已填写或勾选的内容还没有保存。',
    confirmText: '放弃',
    tone: 'danger',
    cancelText: '继续填写',
  }))

/** For what hasn't arrived: its file may belong to a build that has been replaced. */
export const restart = async () => (await mayRestart()) && reloadApp()
