import { useAction } from '@/components/useAction.ts'
import type { HostModalOptions } from '@/services/feedback.ts'
import { isUndone } from '@/services/request.ts'
import type { MealPage } from './useMealPage.ts'

interface WriteOptions<Args extends unknown[]> {
  ask?: (...args: Args) => HostModalOptions
  failed: string
}

/** Something that staff change: in its turn, and then the page shows what is true now. */
export const useMealWrite = <Args extends unknown[]>(
  meals: MealPage,
  run: (...args: Args) => Promise<unknown>,
  options: WriteOptions<Args>,
) =>
  useAction((...args: Args) => meals.turns.take(() => run(...args)), {
    ...options,
    reload: meals.reloadMealPage,
  })

/** For one step of several: if it wasn't done, the others stay as they are; a lost reply leaves everything open. */
export function ifUndone(error: unknown): undefined {
  if (!isUndone(error)) throw error
}
