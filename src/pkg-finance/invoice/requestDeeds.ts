/*
 * Lists what can be copied or called for one request; without a mobile, false stands in the call's
 * place, for the caller to pass on.
 */
import { copyText } from '@/services/clipboard.ts'
import type { Deed } from '@/services/feedback.ts'
import { callPhone } from '@/services/otherApps.ts'
import { fullText, type InvoiceRequest } from './invoices.ts'

/** What can be done with whatever somebody wants on their invoice */
export const requestDeeds = (request: InvoiceRequest): (Deed | false)[] => [
  {
    label: '完整信息',
    desc: '复制全部开票信息',
    icon: 'copy',
    // The text is put together when run, not when listed.
    run: () => copyText(fullText(request), '完整开票信息已复制', '暂无可复制的开票信息'),
  },
  !!request.mobile && {
    label: '拨打',
    desc: request.mobile,
    icon: 'phone',
    run: () => callPhone(request.mobile, '手机号已复制'),
  },
]
