import { reactive } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import type { SmsValues } from './smsTexts.ts'

export type MessagesTab = 'notify' | 'sms' | 'records' | 'replies' | 'tplLogs'

const nothingYet = () => ({
  /** The account picked on this page; none: the conference's own */
  account: '',
  tab: 'notify' as MessagesTab,
  notices: { read: '', type: '' },
  sms: {
    recipients: '',
    values: {} as SmsValues,
    /** Values that have gone out: they stay in their fields for the next message */
    sentValues: {} as SmsValues,
  },
  records: { mode: 'logs' as 'logs' | 'tasks', mobile: '', sendStatus: '' },
  replies: { intentType: '' },
  wechat: { mode: 'library' as 'library' | 'logs', title: '', touser: '' },
})

/** What staff have chosen and typed: it outlives a change of account, unlike all that was loaded. */
export const { start: startInputs, use: useInputs } = sharedByPage(() => reactive(nothingYet()))
