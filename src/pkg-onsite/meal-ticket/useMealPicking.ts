import { computed, ref, watch } from 'vue'
import type { MealPage } from './useMealPage.ts'

interface Pickable<Row> {
  /** What may be picked */
  rows: () => Row[]
  /** Those of them that show now, where a search hides the others */
  shown?: () => Row[]
}

/** Several things are picked for one action. Another tab ends it. */
export function useMealPicking<Row extends { id: string }>(
  meals: MealPage,
  { rows, shown = rows }: Pickable<Row>,
) {
  const picking = ref(false)
  const ticked = ref<string[]>([])
  const isTicked = ({ id }: Row) => ticked.value.includes(id)
  const picked = computed(() => rows().filter(isTicked))
  const allPicked = computed(() => picked.value.length > 0 && shown().every(isTicked))

  function pickAll() {
    ticked.value = allPicked.value ? [] : shown().map(({ id }) => id)
  }
  function pick(on: boolean) {
    picking.value = on
    ticked.value = []
  }
  watch(
    () => meals.tab,
    () => pick(false),
  )

  return { picking, pick, ticked, picked, allPicked, pickAll }
}
