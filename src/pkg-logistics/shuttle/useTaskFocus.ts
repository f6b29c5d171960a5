import { computed, reactive, ref } from 'vue'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import { decode } from '@/platform/routes.ts'
import type { Run } from './shuttleRecords.ts'
import type { ShuttleRecords } from './useShuttleRecords.ts'

/** The driver's token in a scanned code or link; anything else may be a run's number. */
export function extractTaskToken(text: string): string {
  const [, token] = /[?&](?:taskToken|token)=([^&#\s]*)/i.exec(text) ?? []
  return token === undefined
    ? text
        .trim()
        .replace(/^SHUTTLE:/i, '')
        .trim()
    : decode(token).trim()
}

/** One run that somebody looks for: it stands first, and is marked. `show` brings the runs into sight. */
export function useTaskFocus(records: ShuttleRecords, show: () => unknown) {
  const code = ref('')
  const isIt = ({ codes }: Run) => codes.includes(code.value)
  const run = computed(() => (code.value ? records.runs.rows.find(isIt) : undefined))

  async function locate(wanted: string, { again = true } = {}) {
    code.value = wanted
    if (!run.value && again) await records.runs.reload({ quiet: true })
    const found = run.value
    if (code.value !== wanted) return
    show()
    if (found) {
      if (found.passengerCount && !records.passengersOf(found).length) await records.openPassengers(found)
      toastSuccess(`已定位并展开车次 ${found.batchSn || found.hubName}`)
    } else if (records.runs.count !== undefined && !records.runs.stale) {
      toastWarning('未在当前会议车次中找到该任务码')
    }
  }

  function scan(scanned: string) {
    const token = extractTaskToken(scanned)
    if (token) void locate(token)
    else toastWarning('未识别到有效的司机任务码')
  }

  return reactive({
    code,
    run,
    isIt: (one: Run) => code.value !== '' && isIt(one),
    /** What is looked for, then the others */
    runs: computed(() => {
      const { rows } = records.runs
      return code.value ? [...rows.filter(isIt), ...rows.filter((one) => !isIt(one))] : rows
    }),
    locate,
    scan,
  })
}
