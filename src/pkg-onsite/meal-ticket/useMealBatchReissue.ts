/*
 * Builds the state for giving one meal's ticket to a picked set of guests. The meal, the keyword
 * and the channel switch make up the question of a paged candidate list, and rows of that list can
 * be picked. Picked ids and the rule then go to confirmBatchReissue, which asks first, writes,
 * words the toast from the reply and lowers the ledger's reissuing flag. Another meal means new
 * candidates, so chooseRule empties the picks before it reloads.
 */
import { computed, reactive, ref, watch } from 'vue'
import { usePagedList } from '@/components/usePagedList.ts'
import { useSelection } from '@/components/useSelection.ts'
import { batchReissueMealTickets, listMealReissueCandidates } from '@/services/api/meals.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { VOIDED } from '@/services/format/labels.ts'
import { isOne, textsOf, type Row } from '@/services/format/record.ts'
import { isGeneral, type MealTicketRule } from './mealTickets.ts'
import { useMeals } from './useMeals.ts'
import { useMealWrite } from './useMealWrite.ts'

/**
 * A row without a usable activityUserId falls back to its own id. The status is made a number
 * first, so it compares with VOIDED even when it comes as text.
 */
const toMealReissueCandidate = (row: Row) => ({
  ...textsOf(row, 'contact', 'mobile', 'unit'),
  activityUserId: normalizeId(row.activityUserId) || normalizeId(row.id),
  signed: isOne(row.signType),
  wasVoided: Number(row.ticketUserStatus) === VOIDED,
})

/** Gives one meal's ticket to many guests: to those without one, and to those whose ticket was voided. */
export function useMealBatchReissue() {
  const { meals, ledger } = useMeals()
  const rules = computed(() => meals.rules.filter((rule) => !isGeneral(rule)))
  // Decided once, at setup: the ledger's meal goes before the locked one. If that id is missing
  // here, or belongs to a general code, the first rule left stands in; the locked meal isn't tried
  // second.
  const first =
    rules.value.find(({ id }) => id === (ledger.filter.ticketId || meals.lockedId)) ?? rules.value[0]
  const ruleId = ref(first?.id ?? '')
  const rule = computed(() => rules.value.find(({ id }) => id === ruleId.value))

  // Nothing watches the keyword, so a new word asks nothing until guests is reloaded.
  const keyword = ref('')
  /** A special approval: also guests whose channel the meal isn't for */
  const ignoreChannel = ref(false)
  const guests = usePagedList({
    question: () => ({
      activityId: meals.page.activityId,
      ticketId: ruleId.value,
      keyword: keyword.value,
      ignoreChannel: ignoreChannel.value,
    }),
    async load(range, question) {
      const { page } = await listMealReissueCandidates({ ...question, ...range }, meals.page.at)
      // Guests without an id are dropped: they could be neither keyed nor sent.
      const list = page?.list?.map(toMealReissueCandidate).filter(({ activityUserId }) => activityUserId)
      return { ...page, list }
    },
    key: ({ activityUserId }) => activityUserId,
  })
  if (first) void guests.reload()

  // ---------- Picking: it outlives searches and pages ----------

  const selection = useSelection({ rows: () => guests.rows, key: ({ activityUserId }) => activityUserId })
  /** Without the special approval */
  let before: string[] = []

  function chooseRule(id: string) {
    if (id === ruleId.value) return
    ruleId.value = id
    // The note in before goes too, or ids noted for the former meal could survive the filter
    // below.
    selection.ids = before = []
    void guests.reload()
  }
  // Switching on notes the picked ids; switching off keeps those that are picked now and in the
  // note. With A and B noted and A and C picked, only A stays.
  watch(ignoreChannel, (special) => {
    // Who was picked under the approval goes with it
    if (special) before = selection.ids
    else selection.ids = selection.ids.filter((id) => before.includes(id))
    void guests.reload()
  })

  const confirmBatchReissue = useMealWrite(
    meals,
    async ({ id }: MealTicketRule, activityUserIds: string[]) => {
      const reply = await batchReissueMealTickets(id, activityUserIds, meals.page.at)
      // Without a successCount the number of sent ids stands in; a missing or zero count of the
      // other two adds no words.
      const { successCount = activityUserIds.length, reactivatedCount, skippedCount } = reply
      const reactivated = reactivatedCount ? `（含重发激活 ${reactivatedCount} 人）` : ''
      const skipped = skippedCount ? `，跳过 ${skippedCount} 人` : ''
      toastSuccess(`成功补发 ${successCount} 人${reactivated}${skipped}`, 2600)
      ledger.reissuing = false
    },
    {
      ask: ({ name }, { length }) => ({
        title: '确认批量补发',
        content: `确定为已选 ${length} 位参会人补发 / 重发「${name}」？已作废记录将自动换发全新二维码。`,
        confirmText: '确认补发',
      }),
      failed: '补发失败',
    },
  )

  return reactive({
    rules,
    rule,
    chooseRule,
    keyword,
    ignoreChannel,
    guests,
    selection,
    confirmBatchReissue,
  })
}
