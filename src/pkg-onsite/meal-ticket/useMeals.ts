/*
 * Builds the parts of the meal page once and shares them through `sharedByPage`. They are created
 * in order of need: the page comes first, the desk before the log, search and reissue parts that
 * use it, and search before the ledger. `meals.follow` then ties each list or record to the
 * condition under which it is on show.
 */
import { reactive, ref } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { useMealDesk } from './useMealDesk.ts'
import { useMealForms } from './useMealForms.ts'
import { useMealLedger } from './useMealLedger.ts'
import { useMealLog } from './useMealLog.ts'
import { useMealPage } from './useMealPage.ts'
import { useMealReissue } from './useMealReissue.ts'
import { useMealRules } from './useMealRules.ts'
import { useMealSearch } from './useMealSearch.ts'
import { useMealSettlement } from './useMealSettlement.ts'

/** The meal page: joins its parts, and says when each of them shows. */
function createMeals() {
  const meals = useMealPage()
  const desk = useMealDesk(meals)
  const log = useMealLog(meals, desk)
  const search = useMealSearch(meals, desk)
  const reissue = useMealReissue(meals, desk)
  const rulebook = useMealRules(meals)
  const forms = useMealForms(meals)
  const ledger = useMealLedger(meals, search)
  const settlement = useMealSettlement(meals)

  /** Below the desk */
  const view = ref<'logs' | 'search'>('logs')
  const atDesk = () => meals.tab === 'verify'
  // The conditions are functions, so they follow the tab and `view` as these change. Log and
  // search share the desk tab and exclude each other through `view`; the reissue lookup depends
  // only on its own panel being visible.
  meals.follow(log.records, () => atDesk() && view.value === 'logs')
  meals.follow(search.lookup, () => atDesk() && view.value === 'search')
  meals.follow(reissue.lookup, () => reissue.visible)
  meals.follow(ledger.records, () => meals.tab === 'ledger')
  meals.follow(settlement.record, () => meals.tab === 'settlement')

  return reactive({ meals, desk, log, search, reissue, view, rulebook, forms, ledger, settlement })
}

export const { start: startMeals, use: useMeals } = sharedByPage(createMeals)
