/*
 * Loads the tiles of one activity and gives the page a reactive object with the tiles, their tree,
 * the search hits and the actions that change them. `list` is the one source: `tiles` derives from
 * it, `tree` from `tiles`, and `found` from `tree` and `keyword`. Moving tiles and unifying icons
 * go through `update`, which sends a request per tile and reads the list again, while adding,
 * colouring and deleting call endpoints of their own. Changed tiles are never patched in memory,
 * so what the page shows is what the last load returned.
 */
import { computed, reactive, ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useSelection } from '@/components/useSelection.ts'
import { useTurns } from '@/components/useTurns.ts'
import { batchUpdateCmsGradient, deleteCms, saveCms, updateCms } from '@/services/api/microsite.ts'
import { quietly } from '@/services/api/options.ts'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import { namesInQuestion } from '@/services/format/facts.ts'
import { sixAtATime } from '@/services/manyCalls.ts'
import { defaultTileIconUrl } from '@/services/tables/tileIcons.ts'
import { defaultTileSet, gradientByIndex } from '@/services/tables/tiles.ts'
import { displayTitle, nextPaixuOf, readTiles, treeOf, type CmsTile } from '../tiles/tile.ts'
import { searchTiles } from './tileSearch.ts'

/**
 * Only the fields present are sent and later compared, so leave out whatever should stay as it is.
 */
export type TileChange = Pick<CmsTile, 'id'> & Partial<CmsTile>

/** The site's look, which new icons follow */
interface Look {
  templateId: string
  templateName: string
  themeKey: string
}

/** The tiles of the microsite. Each change is live at once. */
export function useTiles(page: PageState, look: () => Look) {
  const list = useLoad(() => readTiles(page.activityId, page.at))
  const reload = () => list.reload({ quiet: true })
  // Before the first load has given a value this is an empty list, so the code below needs no
  // check for it.
  const tiles = computed(() => list.value ?? [])
  const tree = computed(() => treeOf(tiles.value))

  const keyword = ref('')
  const found = computed(() => searchTiles(tree.value, keyword.value))
  const selection = useSelection({
    rows: () => tiles.value,
    key: ({ id }: CmsTile) => id,
    name: displayTitle,
    hidden: 'dropped',
  })

  /** One request a tile; then the tiles are read again, since only they say what became of it. */
  async function update(changes: TileChange[]): Promise<boolean> {
    const { activityId, at } = page
    const { failed } = await sixAtATime(changes, (change) =>
      updateCms({ ...change, activityId }, quietly(at)),
    )
    const known = await reload()
    // Compares what was sent with what is stored now: `{ id: '5', paixu: 20 }` is done once tile 5
    // reads back with 20. The comparison is strict, and a tile that has gone counts as not done.
    const isDone = ({ id, ...fields }: TileChange) => {
      const tile = tiles.value.find((one) => one.id === id)
      return Object.entries(fields).every(([name, value]) => tile?.[name as keyof CmsTile] === value)
    }
    // A request can fail on the way back although the server carried it out. So after a failure
    // the fresh list decides, and without a fresh list the answer is no.
    return !failed.length || (known && changes.every(isDone))
  }

  // ---------- Order ----------

  /** Those that a tile changes places with; none for a tile deeper than attendees see */
  function siblingsOf(tile: CmsTile): CmsTile[] {
    const { top, childrenOf } = tree.value
    // Looks the tile up by object, not by id, so callers must pass one from the current tree.
    if (top.includes(tile)) return top
    const parent = top.find(({ id }) => id === tile.pid)
    return parent ? childrenOf(parent) : []
  }
  function canMove(tile: CmsTile, step: number) {
    const siblings = siblingsOf(tile)
    const index = siblings.indexOf(tile)
    // A search hides neighbours, so a step would not match what is on screen. `index >= 0` is
    // needed because -1 + 1 would find the first sibling for a tile that isn't there.
    return !keyword.value.trim() && !list.stale && index >= 0 && siblings[index + step] !== undefined
  }

  const move = useAction(
    async (tile: CmsTile, step: number) => {
      if (!canMove(tile, step)) return false
      const siblings = siblingsOf(tile)
      const others = siblings.filter((one) => one !== tile)
      // The index is taken before the tile is removed. Moving B by 1 in A, B, C leaves A, C and
      // inserts at 1 + 1 = 2, which gives A, C, B.
      const moved = others.toSpliced(siblings.indexOf(tile) + step, 0, tile)
      // Places are numbered 10, 20, 30 and so on, and only tiles whose number differs are sent. If
      // A, B, C had 10, 20, 30, moving B down sends C with 20 and B with 30. Siblings that shared
      // a number get distinct ones.
      const changes = moved.flatMap(({ id, paixu }, n) =>
        paixu === 10 * (n + 1) ? [] : { id, paixu: 10 * (n + 1) },
      )
      if (!(await update(changes))) throw new Error('排序更新失败')
      toastSuccess('排序已更新')
    },
    { failed: '排序更新失败' },
  )

  // ---------- New ones ----------

  const iconOf = ({ title, model }: Pick<CmsTile, 'title' | 'model'>) =>
    defaultTileIconUrl({ title, model }, look().templateId, look().themeKey)

  // Shared by the quick adds, because each takes its place and gradient from the list that the one
  // before it has reloaded.
  const adding = useTurns()
  const quickAdds = defaultTileSet.map((entry) => {
    const { key, title, desc, model, content = '' } = entry
    const add = async () => {
      // Place and gradient are worked out from the list, so a stale one is read again first; if
      // that fails, nothing is saved.
      if (list.stale && !(await reload())) throw new Error('栏目刷新失败，请稍后重试')
      const tile = {
        activityId: page.activityId,
        pid: '0',
        title,
        model,
        content,
        mobileIcon: iconOf(entry),
        gradient: gradientByIndex(tree.value.top.length),
        mobileContent: '',
        url: '',
        color: '',
        showScheduleSearch: 0,
        paixu: nextPaixuOf(tiles.value),
      }
      await saveCms(tile, page.at)
      toastSuccess(`已添加「${title}」`)
      await reload() // the next one goes behind it
    }
    return {
      key,
      title,
      desc,
      // Entries without a model are compared by title alone; otherwise two empty models would
      // count as a match.
      exists: () =>
        tiles.value.some((tile) => (model && tile.model === model) || displayTitle(tile) === title),
      add: useAction(() => adding.take(add), {
        failed: '添加失败',
        recheck: reload,
        refused: reload,
        unsure: `上次添加「${title}」的结果未确认，可能已经添加，是否再添加一个？`,
      }),
    }
  })

  // ---------- Many at once ----------

  const unify = useAction(
    async () => {
      const changes = tiles.value.flatMap((tile, n) => {
        const mobileIcon = iconOf(tile)
        // A gradient that is already there is kept. Only an empty one is filled, by the tile's
        // position in the whole flat list.
        const gradient = tile.gradient ? undefined : gradientByIndex(n)
        if (tile.mobileIcon === mobileIcon && !gradient) return []
        // `gradient` is left out rather than sent as undefined, since `update` compares each field
        // it is given and would take the tile's own gradient for a failed change.
        return { id: tile.id, mobileIcon, ...(gradient && { gradient }) }
      })
      if (!(await update(changes))) throw new Error('部分栏目更新失败')
      toastSuccess('已统一全部栏目图标')
    },
    {
      ask: () => ({
        title: '一键统一九宫格图标',
        content: `将按照当前「${look().templateName}」风格，根据各栏目标题与模块自动统一全部 ${tiles.value.length} 个栏目的图标与默认渐变底色，是否继续？`,
        confirmText: '立即统一',
      }),
      failed: '部分栏目更新失败',
    },
  )

  const namesOf = (some: CmsTile[]) => namesInQuestion(some.map(displayTitle), '个')

  /** Open while somebody chooses colours: for whom */
  const colouring = ref<'selected' | 'all'>()
  const colour = useAction(
    async (some: CmsTile[], { gradient, color }: { gradient: string; color: string }) => {
      if (!gradient && !color) {
        toastWarning('请至少选择一种渐变或单色')
        return false
      }
      // An empty choice is left out, so picking only a gradient sends no value for the single
      // colour.
      const colours = { ...(gradient && { gradient }), ...(color && { color }) }
      await batchUpdateCmsGradient({ ids: some.map(({ id }) => id), ...colours }, page.at)
      // Reached only after the call succeeded: on a failure the chooser stays open and the
      // selection is kept for another try.
      colouring.value = undefined
      selection.clear()
      toastSuccess('批量渐变主题已生效')
    },
    {
      // Without any colour there is nothing to confirm; the action itself then shows the warning.
      ask: (some, { gradient, color }) =>
        gradient || color
          ? {
              title: '确认批量应用渐变主题',
              content: `确定将当前配色方案批量应用到${some.length === tiles.value.length ? `全部 ${some.length} 个栏目` : `已选中的${namesOf(some)}栏目`}吗？`,
              confirmText: '确认应用',
            }
          : undefined,
      failed: '批量应用失败',
      reload,
    },
  )

  const remove = useAction(
    async (some: CmsTile[]) => {
      await deleteCms(
        some.map(({ id }) => id),
        page.at,
      )
      selection.clear()
      toastSuccess('已删除选中栏目')
    },
    {
      ask: (some) => ({
        title: '确认批量删除',
        content: `确定要删除已选中的${namesOf(some)}微站栏目吗？删除后无法恢复。`,
        confirmText: '确认删除',
        tone: 'danger',
      }),
      failed: '删除失败',
      reload,
    },
  )

  // `reactive` unwraps the refs, so the page reads `keyword` without `.value`. Destructuring the
  // result would cut that link.
  return reactive({
    list,
    tiles,
    tree,
    reload,
    keyword,
    found,
    selection,
    update,
    canMove,
    move,
    quickAdds,
    unify,
    colouring,
    colour,
    remove,
  })
}

export type Tiles = ReturnType<typeof useTiles>
