import { useRecordForm } from '@/components/useRecordForm.ts'
import { toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import type { About, SeatWrites } from './useSeatWrites.ts'

export interface TemporaryGuest {
  manualName: string
  manualUnit: string
  manualTitle: string
}

interface Options {
  /** What the question relies on */
  about: () => About
  ask: (guest: TemporaryGuest) => HostModalOptions
  /** Answers what is said when it's done */
  send: (venueId: string, guest: Partial<TemporaryGuest>) => Promise<string>
  failed: string
}

const trimmed = ({ manualName, manualUnit, manualTitle }: TemporaryGuest): TemporaryGuest => ({
  manualName: manualName.trim(),
  manualUnit: manualUnit.trim(),
  manualTitle: manualTitle.trim(),
})

/** A guest who is on no list gets a seat. After a lost reply the form closes: a repeat would add them twice. */
export function useTemporaryGuest({ lock, reload, watchFor }: SeatWrites, options: Options) {
  const { about, ask, send, failed } = options
  let confirm: () => Promise<string>

  const form = useRecordForm({
    name: '临时嘉宾',
    toForm: (): TemporaryGuest => ({ manualName: '', manualUnit: '', manualTitle: '' }),
    wrong: ({ manualName }) => (manualName.trim() ? '' : '请填写临时 VIP 嘉宾姓名'),
    ask(): HostModalOptions {
      confirm = watchFor(about())
      return ask(trimmed(form.value!))
    },
    async save(guest) {
      const venueId = await confirm()
      const given = Object.entries(trimmed(guest)).filter(([, text]) => text)
      toastSuccess(await send(venueId, Object.fromEntries(given)))
    },
    closesUnsure: () => true,
    failed,
    lock,
    reload,
  })
  return form
}
