import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { useDraft } from './useDraft.ts'

interface SelectionOptions<Row> {
  /** What may be ticked */
  rows: () => readonly Row[]
  /** Those of them in sight, where the page itself hides others */
  shown?: () => readonly Row[]
  key: (row: Row) => string
  name?: (row: Row) => string
  /**
   * What becomes of ticks whose rows a search hides. "included": actions deal with them too, so questions name what
   * is ticked. "resting": they count again once they show. "dropped": nobody is ticked who isn't in sight.
   */
  hidden?: 'included' | 'resting' | 'dropped'
}

/** Several things are ticked for one action. Ticks last through a reload, and a new sign-in. */
export function useSelection<Row>(options: SelectionOptions<Row>) {
  const { rows, shown = rows, key, name, hidden = 'included' } = options
  const ids = shallowRef<string[]>([])
  useDraft(() => ids.value.length > 0)
  /** Where ticks show only while one is picking */
  const picking = ref(false)
  const remembered = new Map<string, Row>()

  const known = computed(() => new Map(rows().map((row) => [key(row), row])))
  watch(known, (now, before) => {
    for (const id of ids.value) if (before.has(id)) remembered.set(id, before.get(id)!)
    if (hidden === 'dropped') ids.value = ids.value.filter((id) => now.has(id))
  })

  const picked = computed(() =>
    ids.value.flatMap((id) => {
      const row = known.value.get(id) ?? (hidden === 'included' ? remembered.get(id) : undefined)
      return row === undefined ? [] : [row]
    }),
  )
  const inSight = computed(() => shown().map(key))
  const all = computed(() => {
    const ticked = new Set(ids.value) // there may be thousands
    return inSight.value.length > 0 && inSight.value.every((id) => ticked.has(id))
  })

  /** What an action has dealt with is ticked no longer. */
  const untick = (...done: string[]) => void (ids.value = ids.value.filter((id) => !done.includes(id)))

  function toggleAll() {
    if (all.value) untick(...inSight.value)
    else ids.value = [...new Set([...ids.value, ...inSight.value])]
  }
  const clear = () => void (ids.value = [])
  function pick(on: boolean) {
    picking.value = on
    clear()
  }

  return reactive({
    ids,
    /** The records that an action deals with */
    picked,
    names: computed(() => (name ? picked.value.map(name) : [])),
    /** All that shows is ticked */
    all,
    toggleAll,
    untick,
    clear,
    picking,
    pick,
  })
}
