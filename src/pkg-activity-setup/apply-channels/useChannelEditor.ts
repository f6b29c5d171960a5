/*
 * Runs the sheet that creates or edits one channel by giving useRecordForm its steps for loading,
 * checking, comparing and saving. The record becomes a form through channelForm.ts, and
 * validateChannelForm serves three times: for the error, for the warning and for the payload. How
 * the account can be paid is loaded apart from the record and may still be missing while the sheet
 * is open.
 */
import { reactive } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { getActivity } from '@/services/api/activities.ts'
import { findApplyChannelConfigByActivity } from '@/services/api/apply.ts'
import { getChannelConfig, saveChannelConfig, updateChannelConfig } from '@/services/api/channels.ts'
import { getWxAccountPublicMeta } from '@/services/api/tenants.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { isOne, textOf, type Row } from '@/services/format/record.ts'
import { unlessDenied } from '@/services/request.ts'
import {
  channelClash,
  channelRecordToForm,
  makeChannelForm,
  providersOf,
  validateChannelForm,
  type PayCapabilities,
} from './channelForm.ts'

/** How the conference can be paid, as far as either record says it; the account's has the last word. */
async function readPayCapabilities({ activityId, at }: { activityId: string; at: string }) {
  // The two requests run side by side, and one answer is enough. Only when neither brings anything
  // does the load fail.
  const [reply, meta] = await Promise.all([
    unlessDenied(getActivity(activityId, at)),
    at ? unlessDenied(getWxAccountPublicMeta(at)) : undefined,
  ])
  if (!reply && !meta) throw new Error('无权查看支付配置')
  const record: Row = { ...reply }
  const account = (meta?.wxAccount ?? meta?.data ?? {}) as Row
  const activity = (record.activity ?? {}) as Row
  const merchant = textOf(activity.fuiouMchntCd ?? activity.fuiou_mchnt_cd)
  // For direct payment an account's false outweighs a record's true, as ?? passes over missing
  // values only. For the aggregator a yes from either side is enough, and a merchant number stands
  // in only for WeChat, where the record has no flag.
  return {
    hasWxDirect: !!(account.hasWxPay ?? record.hasWxDirectPay),
    hasWxAggregate: isOne(account.fuiouWxEnabled) || !!(record.hasWxAggregatePay ?? merchant),
    hasAliDirect: !!(account.hasAliPay ?? record.hasAliDirectPay),
    hasAliAggregate: isOne(account.fuiouAliEnabled) || !!record.hasAliAggregatePay,
  } satisfies PayCapabilities
}

interface Options {
  page: PageState
  /** Where a new channel stands */
  nextPaixu: () => number
  reload: () => unknown
}

/** The sheet in which a channel is written. */
export function useChannelEditor({ page, nextPaixu, reload }: Options) {
  const capabilities = useLoad(readPayCapabilities, () => ({ activityId: page.activityId, at: page.at }))
  // Reads the capabilities at each call, so a check made after they arrive uses them.
  const context = (sent?: Row) => ({ activityId: page.activityId, sent, can: capabilities.value })

  const form = useRecordForm({
    name: '报名通道',
    async load(id) {
      const { applyActivityChannelConfig, data } = await getChannelConfig(id, page.at)
      const record = applyActivityChannelConfig ?? data
      // Without an id a later update would name no channel.
      if (!normalizeId(record?.id)) throw new Error('后端未返回有效通道详情，无法编辑')
      return record
    },
    toForm: (sent?: Row) => (sent ? channelRecordToForm(sent) : makeChannelForm(nextPaixu())),
    wrong: (typed, sent) => validateChannelForm(typed, context(sent)).error,
    clash: channelClash,
    // form is read only when this runs, after useRecordForm has returned and set it.
    ask: () => {
      const { warning } = validateChannelForm(form.value!, context(form.sent))
      return warning ? { title: '阶梯切价提示', content: `${warning}，确认继续保存吗？` } : undefined
    },
    async save(typed, sent) {
      // How the account is paid decides what a new channel begins with
      if (!sent && !capabilities.value) await capabilities.reload({ quiet: true })
      // Built after the load above, so that the providers rest on what it brought. The ! below
      // relies on a form that passed `wrong`; capabilities and the clock don't turn a valid form
      // into an error.
      const { payload } = validateChannelForm(typed, context(sent))
      await (sent ? updateChannelConfig : saveChannelConfig)(payload!, page.at)
      toastSuccess(sent ? '通道配置已更新' : '报名通道已创建')
    },
    // Looks up channels of the same name in a fresh list, with the typed name trimmed as the
    // payload sends it.
    async alike({ name }) {
      const { result = [] } = await findApplyChannelConfigByActivity(page.activityId, page.at)
      return result.filter((one) => textOf(one.name) === name.trim()).map(({ id }) => normalizeId(id))
    },
    reload,
    failed: '保存报名通道失败',
  })

  function open(id = '') {
    // Not awaited: the sheet opens at once, and a load that brought nothing is tried again at the
    // next opening.
    if (!capabilities.value) void capabilities.reload({ quiet: true })
    form.open(id)
  }

  return reactive({
    form,
    open,
    capabilities,
    // A function, as form.value has to be there: call it only while a form is open.
    providers: () => providersOf(form.value!, capabilities.value),
  })
}
export type ChannelEditor = ReturnType<typeof useChannelEditor>
