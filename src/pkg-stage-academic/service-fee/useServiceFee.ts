/*
 * Puts the finance desk together from the ledger and the composables that write, pay and notify,
 * and builds the two menus that lead to them. The ledger is made first because the others take its
 * page, selection and reload. Writes, payments and notices get one common lock, which the desk
 * also shows as busy. The menus only open sheets or start actions; questions and checks stay with
 * the composable concerned.
 */
import { reactive, ref } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { chooseDeed, type Deed } from '@/services/feedback.ts'
import { joined } from '@/services/format/facts.ts'
import { yuan } from '@/services/format/number.ts'
import { FEE_FAILED, FEE_PAID, isPayLocked, type Expert } from '../experts/expert.ts'
import { useExpertRights } from '../experts/useExpertRights.ts'
import { useFeeEntry } from '../experts/useFeeEntry.ts'
import { useFeeLedger } from './useFeeLedger.ts'
import { useFeeNotices } from './useFeeNotices.ts'
import { useFeeWrites } from './useFeeWrites.ts'
import { usePayments } from './usePayments.ts'

/** The desk of the finance staff: the ledger, and what is done with it. */
function createServiceFee() {
  const ledger = useFeeLedger()
  const rights = useExpertRights(ledger.page)
  const entry = useFeeEntry(ledger.page)
  // Has to be one ref for all three: with a lock each, a payment could run while a fee is being
  // written.
  const lock = ref(false)
  const writes = useFeeWrites(ledger, lock)
  const payments = usePayments(ledger, lock)
  const notices = useFeeNotices(ledger, entry, lock)

  const choose = (title: string, subtitle: string, actions: Deed[]) =>
    chooseDeed({ title, subtitle, actions })

  /** What can be done with one expert, beside the keys of the card. */
  function chooseFor(expert: Expert) {
    const { id, name, unit, serviceFee, payStatus, payRemark, specialMark } = expert
    // Locks only the amount. Status, mark, inspection and message stay open to an expert who is
    // paid or has waived the fee.
    const locked = isPayLocked(expert)
    return choose(`${name || '专家'} · 财务快捷操作`, joined(unit, `当前劳务 ${yuan(serviceFee)}`), [
      {
        label: `调整劳务费金额${locked ? '（已锁定）' : ''}`,
        desc: locked ? '已打款或已放弃记录不可覆盖金额' : '设定或累加本场会议劳务标准',
        icon: 'wallet',
        disabled: locked,
        // Starts from the present fee, so staff edit it instead of typing it from nothing.
        run: () => writes.setFee([expert], String(serviceFee)),
      },
      {
        label: '变更核发状态（已打款 / 失败 / 放弃）',
        desc: '核验签字与银行卡后更新财务打款状态',
        icon: 'check',
        // Proposes the likelier next step: someone already paid is offered as failed, anyone else
        // as paid. The earlier remark comes along.
        run: () => payments.open([id], payStatus === FEE_PAID ? FEE_FAILED : FEE_PAID, payRemark),
      },
      {
        label: '设置财务 / 会务特殊标记',
        desc: '如学生代领说明、对公转账或拒收备注',
        icon: 'edit',
        // Without the present mark the field would start blank, and saving it would clear the
        // mark.
        run: () => writes.setMark([expert], specialMark),
      },
      {
        label: '单人 AI 身份证完整性巡检',
        desc: '自动识别证件正反面清晰度与姓名一致性',
        icon: 'sparkles',
        run: () => writes.inspect(expert),
      },
      {
        label: '发送收款信息采集短信',
        desc: '发送短信提醒专家完善身份证与银行卡',
        icon: 'mail',
        run: () => notices.askForPayeeData([expert]),
      },
    ])
  }

  function chooseForPicked() {
    // A copy, because these actions clear the ticks when they are done; labels and actions go on
    // speaking of the same experts. The marks entry passes no text, so its sheet starts blank even
    // if some already have a mark.
    const experts = [...ledger.selection.picked]
    const n = experts.length
    return choose('更多批处理', '', [
      { label: `批量发劳务签字短信（${n} 人）`, icon: 'mail', run: () => notices.askToSign(experts) },
      {
        label: `批量发收款资料采集短信（${n} 人）`,
        icon: 'mail',
        run: () => notices.askForPayeeData(experts),
      },
      {
        label: `从往期库补齐所选收款/证件（${n} 人）`,
        icon: 'folder',
        run: () => writes.fillFromArchive(experts.map(({ id }) => id)),
      },
      { label: `批量设置特殊标记（${n} 人）`, icon: 'edit', run: () => writes.setMark(experts) },
    ])
  }

  return reactive({
    ledger,
    rights,
    entry,
    writes,
    payments,
    notices,
    chooseFor,
    chooseForPicked,
    busy: lock,
  })
}

/**
 * createServiceFee isn't exported, so other modules reach the desk through these two names only.
 */
export const { start: startServiceFee, use: useServiceFee } = sharedByPage(createServiceFee)
