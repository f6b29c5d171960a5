import { readText, removeText, writeText } from '@/platform/storage.ts'

/** Sent messages can't be called back: after a lost reply the next question begins with it. */
export const UNSURE = '上次提交结果未确认，可能已经发出。'

/** On the device: whoever waits too long closes the page, or the app */
const remembered = (key: string) => ({
  get value() {
    return readText(key) !== ''
  },
  set value(lost) {
    if (lost) writeText(key, '1')
    else removeText(key)
  },
})
export const lostReplies = {
  send: remembered('kzn_sms_send_unconfirmed'),
  retry: remembered('kzn_sms_retry_unconfirmed'),
  push: remembered('kzn_wx_push_unconfirmed'),
  /** Whatever experts are reminded of, from whichever page */
  experts: remembered('kzn_sms_experts_unconfirmed'),
}
