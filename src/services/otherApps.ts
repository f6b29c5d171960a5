import { dial, openUrl } from '@/platform/runtime.ts'
import { copyText } from './clipboard.ts'
import { showHostToast } from './feedback.ts'
import { normalizeTelNumber } from './format/mobile.ts'

const openable = /^(https?|itms-apps|market):\/\/\S+$/i

/** Hands a web or store link to the system. False: it isn't one, or can't be opened. Call it in the tap itself. */
export async function openExternalUrl(url: string): Promise<boolean> {
  const address = url.trim()
  return openable.test(address) && openUrl(address)
}

/** Where nothing can dial, the number is copied, and `copied` says so. */
export async function callPhone(number: string, copied = '已复制手机号，请手动拨打') {
  const dialled = normalizeTelNumber(number)
  if (!dialled) showHostToast('暂无有效手机号')
  else if (!(await dial(dialled))) await copyText(number.trim(), copied)
}
