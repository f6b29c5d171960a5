import { isOutOfReach } from '@/platform/http.ts'
import { toastSuccess, toastWarning } from './feedback.ts'

/** An address that no call can reach from here is saved, too: else a sign-in would blame the venue's signal. */
export const sayServerSaved = (address: string, saved: string) =>
  isOutOfReach(address)
    ? toastWarning('已保存，但 https 页面无法访问 http 地址，请改用 https 地址', 4000)
    : toastSuccess(saved)
