/*
 * Assembles the commission state and shares it by page. The figures come first because the rules
 * need them, and the payment needs both to write unsaved rules before paying.
 */
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { useCommissionFigures } from './useCommissionFigures.ts'
import { useCommissionPayment } from './useCommissionPayment.ts'
import { useCommissionRules } from './useCommissionRules.ts'

/** The tab's own state: with it go unsaved previews. */
function createCommissions() {
  const figures = useCommissionFigures()
  const rules = useCommissionRules(figures)
  const payment = useCommissionPayment(figures, rules)
  return { figures, rules, payment }
}

export const { start: startCommissions, use: useCommissions } = sharedByPage(createCommissions)
