/*
 * Holds the forms that create and edit meals, singly or for many days, and the making of general
 * codes. Form values become payloads through mealRulePayload; these are saved within a turn and,
 * if wanted, tickets are issued for the ids that come back. Saving and issuing are separate
 * requests, so the messages tell a meal that was saved without its tickets from one that failed
 * altogether. Codes take a similar path: the stock limit is raised first where needed, then the
 * codes are issued.
 */
import { reactive, shallowRef } from 'vue'
import { clashFrom, newsOf, newsOfYuan } from '@/components/formMerge.ts'
import { useAction } from '@/components/useAction.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  batchIssueMealTickets,
  issueMealTicket,
  listMealTickets,
  saveMealTicket,
  updateMealTicket,
} from '@/services/api/meals.ts'
import { quietly } from '@/services/api/options.ts'
import { showHostToast, toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import {
  buildMeetingDays,
  mealRuleFormFromTicket,
  mealRulePayload,
  newMealRuleForm,
  planMany,
  quickPlanFault,
  sameMeal,
  validateMealRuleForm,
  type MealRulePayload,
} from './mealForms.ts'
import { checkGeneralCodeStock, normalizeMealTicket, type MealTicketRule } from './mealTickets.ts'
import type { MealPage } from './useMealPage.ts'
import { fetchMealRule } from './useMealRules.ts'
import { ifUndone, useMealWrite } from './useMealWrite.ts'

/** Meals are planned one by one or for many days; general codes are made. */
export function useMealForms(meals: MealPage) {
  // ---------- One meal ----------

  const days = () => buildMeetingDays(meals.conference.startTime, meals.conference.endTime)
  // Needs days() to hold at least one day, even while the conference's times are still "".
  const planNew = () =>
    newMealRuleForm(meals.page.activityId, {
      mealDate: days()[0]!.date,
      venueLocation: meals.conference.address,
    })

  /** Answers the new rule's id; "" when the backend doesn't tell. */
  const create = async (payload: MealRulePayload) =>
    normalizeId((await saveMealTicket(payload, quietly(meals.page.at))).mealTicket?.id)

  const rule = useRecordForm({
    name: '餐次',
    load: (id) => fetchMealRule(meals, id),
    // Without a record the form starts as a new plan.
    toForm: (sent?: MealTicketRule) => (sent ? mealRuleFormFromTicket(sent) : planNew()),
    wrong: (form) => validateMealRuleForm(form).error,
    clash: (typed, seen, now) =>
      clashFrom(
        newsOfYuan('餐标单价', typed.unitPrice, seen.unitPrice, now.unitPrice),
        newsOf('备注说明', typed.remark, seen.remark, now.remark),
      ),
    together: [['mealDate', 'endDate', 'startTime', 'endTime', 'served']],
    // Saving and issuing share one turn, so nothing else that takes turns comes between them.
    save: (form, _sent, _touched, issueNow: boolean) =>
      meals.turns.take(() => save(mealRulePayload(form), issueNow)),
    async find(form) {
      const { page } = await listMealTickets(meals.page.activityId, meals.page.at)
      // Both sides go through the same form and payload conversion before sameMeal compares them,
      // so differences in how the backend writes a value don't count. No match gives undefined.
      const wanted = sameMeal(mealRulePayload(form))
      const forms = (page?.list ?? []).map((row) => mealRuleFormFromTicket(normalizeMealTicket(row)))
      return forms.find((one) => sameMeal(mealRulePayload(one)) === wanted)?.id
    },
    reload: meals.reloadMealPage,
    failed: '保存失败',
  })

  async function save(payload: MealRulePayload, issueNow: boolean) {
    if (payload.id) await updateMealTicket(payload, meals.page.at)
    // An edited meal keeps its id and isn't created again. A new one may come back with "", and
    // then the save counts as done but there is nothing to issue for.
    const id = payload.id ?? (await create(payload))
    if (!issueNow || !id) return toastSuccess(payload.id ? '餐次规则已更新' : '餐次创建成功')
    // The meal is saved by now. An undone issue becomes an empty result and a message of its own,
    // not a failed save that would invite a second one.
    const issued = await issueMealTicket(id, quietly(meals.page.at)).catch(ifUndone)
    if (issued) toastSuccess(`保存成功，新增发放 ${issued.count ?? 0} 张`, 2400)
    else showHostToast('餐次已保存，发券失败可稍后一键发券', { tone: 'error', duration: 2600 })
  }

  // ---------- Many at once ----------

  const quick = useRecordForm({
    name: '建券计划',
    toForm: () => ({ ...planMany(meals.page.activityId, days(), meals.conference.address), issueNow: true }),
    wrong: quickPlanFault,
    // The meals to create come in as payloads; of the form itself only issueNow is read here.
    save: ({ issueNow }, _sent, _touched, payloads: MealRulePayload[]) =>
      meals.turns.take(() => createAll(payloads, issueNow)),
    reload: meals.reloadMealPage,
    closesUnsure: () => true, // some of them may be there
    failed: '批量建券失败',
  })

  async function createAll(payloads: MealRulePayload[], issueNow: boolean) {
    const made: string[] = []
    // One after the other, and an undone one doesn't stop the rest.
    for (const payload of payloads) {
      const id = await create(payload).catch(ifUndone)
      // "" counts as made, because the meal exists even if its id is unknown. Results "5", "" and
      // undefined give two made and one missed.
      if (id !== undefined) made.push(id)
    }
    showHostToast(...(await outcomeOf(made, payloads.length - made.length, issueNow)))
  }

  /** Issues what was made, and says how it all went. */
  async function outcomeOf(made: string[], missed: number, issueNow: boolean) {
    // The text and options come as a pair that createAll spreads into showHostToast.
    const as = (text: string, tone: 'success' | 'warning' | 'error') =>
      [text, { tone, duration: 2800 }] as const
    if (!made.length) return as('未能创建餐次，请检查权限或重试', 'error')
    const [tail, tone] = missed ? ([`，${missed} 项失败`, 'warning'] as const) : (['', 'success'] as const)
    if (!issueNow) return as(`已批量生成 ${made.length} 个餐次${tail}`, tone)
    // Meals without a known id can't be issued here. With "5" and "" made, one missed and 40
    // tickets issued, only "5" is sent, and the toast tells of 2 meals, 40 tickets and 1 failure.
    const ids = made.filter(Boolean)
    const issued = ids.length
      ? await batchIssueMealTickets(ids, quietly(meals.page.at)).catch(ifUndone)
      : undefined
    return issued
      ? as(`已建 ${made.length} 餐次并新增发券 ${issued.count ?? 0} 张${tail}`, tone)
      : as(`已建 ${made.length} 餐次，请稍后手动触发发券`, 'warning')
  }

  // ---------- General codes ----------

  /** How many codes for it? */
  const generating = shallowRef<MealTicketRule>()
  const askForCodes = (rule: MealTicketRule) => void (generating.value = rule)

  const makeCodes = useMealWrite(
    meals,
    async (rule: MealTicketRule, count: number) => {
      const { needUpdateStock, nextTotalCount } = checkGeneralCodeStock(rule, count)
      const payload = mealRulePayload(mealRuleFormFromTicket(rule))
      // The limit must rise before the issue, or the new codes wouldn't fit under it.
      if (needUpdateStock) await updateMealTicket({ ...payload, totalCount: nextTotalCount }, meals.page.at)
      const issuing = issueMealTicket(rule.id, quietly(meals.page.at))
      // Once the limit was raised, half the work is done, and the message must say so. With no
      // update before it, a failure is passed on whole and reported as failed.
      const issued = await (needUpdateStock ? issuing.catch(ifUndone) : issuing)
      if (issued) toastSuccess(`已生成 ${issued.count ?? 0} 张通用券码`)
      else showHostToast('库存上限已更新，券码生成失败请重试', { tone: 'error', duration: 2600 })
    },
    { failed: '券码生成失败' },
  )
  const generateGeneralMealCodes = useAction(
    async (id: string, count: number) => {
      try {
        // The rule is fetched anew, so the stock is worked out from present figures and the update
        // doesn't write back old values.
        await makeCodes(await fetchMealRule(meals, id), count)
      } finally {
        // Closes the question after a failure too.
        generating.value = undefined
      }
    },
    { failed: '餐次加载失败，请重试' },
  )

  return reactive({
    rule,
    days,
    quick,
    generating,
    askForCodes,
    generateGeneralMealCodes,
  })
}
