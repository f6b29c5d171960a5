/*
 * Assembles the parts of a registration's page around one dossier state and maps the key of a deed
 * to what carries it out. The attendee, payment, invoice and group parts all get that same state,
 * so they see the same record. Decisions on the order share its `busy` lock and its `changed`
 * reload.
 */
import { reactive, toRef } from 'vue'
import { figure } from '@/components/kit/tone.ts'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { chooseDeed } from '@/services/feedback.ts'
import { CHECK_IN } from '@/services/tables/signs.ts'
import { dossierWords } from '../apply-orders/dossierWords.ts'
import { useOrderDecisions } from '../apply-orders/useOrderDecisions.ts'
import type { DossierDeed } from './dossierDeeds.ts'
import { useAttendee } from './useAttendee.ts'
import { useDossier } from './useDossier.ts'
import { useGroup } from './useGroup.ts'
import { useInvoice } from './useInvoice.ts'
import { usePayment } from './usePayment.ts'

/** The dossier of one registration, and all that can be done with it. */
function createApplyDetail() {
  const dossier = useDossier()
  const { page, rights, record, changed } = dossier
  const [attendee, payment, invoice, group] = [
    useAttendee(dossier),
    usePayment(dossier),
    useInvoice(dossier),
    useGroup(dossier),
  ]
  const decisions = useOrderDecisions({
    page,
    changed,
    lock: toRef(dossier, 'busy'),
    words: dossierWords(() => figure(group.size)),
    mayRefund: () => rights.refund,
    // `fresh` throws when the reload fails, so a decision can't start from the stale order by
    // mistake.
    read: async () => (await dossier.fresh()).order,
  })

  // A function, so that each deed picks up the record of that moment, reloads included. It needs a
  // loaded record and throws without one.
  const order = () => record.value!.order
  const editProfile = () => attendee.profile.open(record.value!.attendeeId)
  const chooseForUnpaid = () =>
    chooseDeed({
      actions: [
        {
          label: '线下强制标记已付（需核实到款）',
          icon: 'wallet',
          danger: true,
          run: () => decisions.openOrderReview(order(), 'force'),
        },
        !!record.value!.attendeeId && { label: '编辑参会人档案', icon: 'edit', run: editProfile },
      ],
    })

  // Typed over the keys of `DossierDeed`, so a new key won't compile until it has an entry here.
  const deeds: Record<DossierDeed['key'], () => unknown> = {
    reject: () => decisions.openOrderReview(order(), 'reject'),
    pass: () => decisions.openOrderReview(order(), 'pass'),
    refuse: () => decisions.openRefundRejection(order()),
    refund: () => decisions.openRefund(order()),
    invoice: () => invoice.file.choose(),
    // Passes whether the attendee is in already: true undoes the sign-in, false makes one.
    checkIn: () => attendee.checkIn(record.value!.signType === CHECK_IN),
    sync: () => payment.sync(),
    voucher: () => payment.addVoucher(),
    more: chooseForUnpaid,
    edit: editProfile,
    reload: () => record.reload(),
  }
  return reactive({
    dossier,
    attendee,
    payment,
    invoice,
    group,
    decisions,
    editProfile,
    run: (key: DossierDeed['key']) => deeds[key](),
  })
}

export const { start: startApplyDetail, use: useApplyDetail } = sharedByPage(createApplyDetail)
