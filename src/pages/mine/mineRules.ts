/*
 * Lists the tenant-wide tools as data and words the version line from the version info it is
 * given.
 */
import type { AppVersionInfo } from '@/services/appVersion.ts'
import type { IconName } from '@/services/icons.ts'
import type { platformAccessSpecs } from '@/stores/access/specs.ts'

interface GlobalToolTile {
  /**
   * Tied by type to the access specs, so a key without a spec doesn't compile.
   */
  key: keyof typeof platformAccessSpecs
  label: string
  sub: string
  icon: IconName
  path: string
}

/** Tools of the tenant as a whole, in the order in which they stand. */
export const globalTools: GlobalToolTile[] = [
  {
    key: 'financeCockpit',
    label: '财务驾驶舱',
    sub: '收支与多会大盘',
    icon: 'chart',
    path: '/pkg-finance/finance-cockpit/index',
  },
  {
    key: 'financeCenter',
    label: '财务对账中心',
    sub: '银行流水与往来台账',
    icon: 'wallet',
    path: '/pkg-finance/finance-center/index',
  },
  {
    key: 'payLog',
    label: '支付与对账流水',
    sub: '全局收款与核销记录',
    icon: 'receipt',
    path: '/pkg-finance/pay-log/index?scope=global',
  },
  {
    key: 'mall',
    label: '伴手礼商城',
    sub: '订单与扫码发货',
    icon: 'shopping-bag',
    path: '/pkg-ops-biz/mall/index',
  },
  {
    key: 'ossLibrary',
    label: '云素材库',
    sub: '公众号素材管理',
    icon: 'image',
    path: '/pkg-media/oss-library/index',
  },
  {
    key: 'auditLog',
    label: '全局审计',
    sub: '关键操作追溯',
    icon: 'shield',
    path: '/pkg-finance/audit-log/index',
  },
]

/** A hot patch runs in place of the installed shell's own version: then both are named. */
export function versionLine(version: AppVersionInfo): string {
  const { platform, versionName, versionCode, nativeVersionName, nativeVersionCode } = version
  // A code of 0 counts as unknown and proves no patch, nor does an empty shell name; otherwise one
  // difference, in code or in name, is enough.
  const isPatched =
    (versionCode > 0 && nativeVersionCode > 0 && versionCode !== nativeVersionCode) ||
    (nativeVersionName && nativeVersionName !== versionName)
  // On h5 a difference is ignored: codes 120 and 110 still give the plain line.
  if (platform === 'h5' || !isPatched) return `当前版本 v${versionName} (#${versionCode})`
  // A shell without a name is called by its code: an empty name with 110 gives "#110".
  const shell = nativeVersionName ? `v${nativeVersionName}` : `#${nativeVersionCode}`
  return `v${versionName} (热更 #${versionCode} · 壳版本 ${shell})`
}
