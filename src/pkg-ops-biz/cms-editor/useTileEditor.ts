/*
 * Holds the state and the actions of the page that edits one tile. The context of the site has to
 * be there before a new form can be built or a save put together, while the record of an existing
 * tile is requested alongside it. Submitting goes through the record form into save, which sends
 * the whole record of a new tile but only the differences of a known one. Saving and deleting
 * share one lock, the two uploads another.
 */
import { computed, reactive, ref } from 'vue'
import { clashFrom, newsOf } from '@/components/formMerge.ts'
import { useLibraryPick } from '@/components/media/useLibraryPick.ts'
import { currentPage } from '@/components/page/pageContext.ts'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useBackOnline } from '@/components/useBackOnline.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { back, topPage } from '@/platform/pages.ts'
import { deleteCms, getCms, saveCms, updateCms } from '@/services/api/microsite.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { chooseAndUpload } from '@/services/files.ts'
import { withoutExtension } from '@/services/format/fileName.ts'
import { normalizeId } from '@/services/format/id.ts'
import type { Row } from '@/services/format/record.ts'
import { forceHttpsOss } from '@/services/images.ts'
import { sendPageEvent } from '@/services/pageEvents.ts'
import { readTiles } from '../tiles/tile.ts'
import { readTileContext } from '../tiles/tileContext.ts'
import { phoneWidgetFault } from './phoneWidget.ts'
import { changesOf, faultOf, newForm, toForm, toRecord, type TileForm } from './tileDraft.ts'

/** One tile of the microsite. Without an id in the address, a new one. */
function useTileEditor() {
  const page = usePage({ start: () => load() })
  // Remembered at the start, so that leave can tell later whether this page is still the one on
  // top.
  const entry = currentPage()
  const tileId = normalizeId(page.query.id)

  const context = useLoad(() => readTileContext(page.activityId, page.at))
  const lock = ref(false)

  const form = useRecordForm({
    name: '栏目',
    load: async (id) => (await getCms(id, page.at)).cms,
    // Without a row it is a new tile, and newForm reads the context. That is why load opens an
    // empty form only after the context has arrived.
    toForm: (sent?: Row) => (sent ? toForm(sent) : newForm(context.value!)),
    wrong: faultOf,
    // Both rows pass through toForm first, so the texts are compared as the form holds them: the
    // markup around a poster counts as empty there, not as somebody's text.
    clash(typed, ...sent) {
      const [seen, now] = sent.map(toForm) as [TileForm, TileForm]
      return clashFrom(
        newsOf('栏目正文', typed.content, seen.content, now.content),
        newsOf('手机端正文', typed.mobileContent, seen.mobileContent, now.mobileContent),
      )
    },
    save,
    // A new tile has no id to go by, so it is recognised by title, parent and sort number. They
    // are taken from toRecord because the typed ones may differ: " 议程 " is sent as "议程", and
    // "12.6" as 13. The comparison is strict, so a sort number in another type wouldn't match.
    find: async (sent) => {
      const { title, pid, paixu } = toRecord(sent, context.value!)
      const isIt = (tile: Row) => tile.title === title && tile.pid === pid && tile.paixu === paixu
      return (await readTiles(page.activityId, page.at)).find(isIt)?.id
    },
    stays: true,
    lock,
  })

  async function load() {
    // Not awaited, so that the record and the context load side by side. A new form has to wait
    // for the context, and isn't opened if that fails.
    if (tileId) form.open(tileId)
    if ((await context.reload()) && !tileId) form.open()
  }
  useBackOnline(() => context.state === 'failed', load)

  /** Attendees see two levels, and colleagues may have moved tiles since this one was opened. */
  async function checkPlace(pid: unknown) {
    // A failed reload stops the save with its own error; otherwise the place would be checked
    // against an old list of parents.
    if (!(await context.reload({ quiet: true }))) throw context.error
    const { parents, parentIds } = context.value!
    // The children of this tile would end up on a third level.
    if (parentIds.includes(tileId)) throw new Outdated('该栏目下有二级栏目，不能再放入其他栏目')
    if (!parents.some(({ id }) => id === pid)) throw new Outdated('上级栏目已变动，请重新选择')
  }

  async function save(now: TileForm, sent: Row | undefined) {
    const { activityId, at } = page
    const fields: Row = sent ? changesOf(toForm(sent), now, context.value!) : toRecord(now, context.value!)
    // An edited tile has a pid here only if its parent was changed, so other edits skip the extra
    // reload. "0" is the top level, which needs no check.
    if (fields.pid && fields.pid !== '0') await checkPlace(fields.pid)
    // A known tile without any difference sends no request at all.
    if (!sent) await saveCms({ activityId, ...fields }, at)
    else if (Object.keys(fields).length)
      await updateCms({ id: normalizeId(sent.id), activityId, ...fields }, at)
  }

  /** Back to the microsite, unless the user has gone already. */
  function leave(done: string) {
    // The event goes out even if the user has left meanwhile. Going back must not happen then, as
    // it would close whichever page is on top by now.
    sendPageEvent('microsite:tiles-changed', page.activityId)
    toastSuccess(done)
    if (topPage.value === entry) back()
  }

  /** Folded, it would hide what is wrong */
  const styling = ref(false)
  async function submit() {
    if (form.value && phoneWidgetFault(form.value.phone)) styling.value = true
    if (await form.submit()) leave(tileId ? '栏目已更新' : '栏目已创建')
  }

  const remove = useAction(
    async () => {
      await deleteCms([tileId], page.at)
      leave('栏目已删除')
    },
    {
      ask: () => ({
        title: '删除九宫格栏目',
        content: `确定要删除「${form.value?.title.trim() || '该栏目'}」吗？删除后无法恢复。`,
        confirmText: '确认删除',
        tone: 'danger',
      }),
      failed: '删除栏目失败',
      lock,
      // If the tile is no longer listed, the deletion counts as done, and the page is left just as
      // after a plain success.
      async recheck() {
        const tiles = await readTiles(page.activityId, page.at)
        if (!tiles.some(({ id }) => id === tileId)) leave('栏目已删除')
      },
    },
  )

  // ---------- Pictures and files ----------

  const library = useLibraryPick(() => page.at)
  /** While it's true, saving would leave a file out */
  const uploading = ref(false)
  const uploadIcon = useAction(
    async () => {
      const stored = await chooseAndUpload({ mediaType: 'image', appidOverride: page.at })
      if (!stored) return false
      form.value!.mobileIcon = forceHttpsOss(stored.url)
      toastSuccess('上传成功')
    },
    { failed: '上传失败', lock: uploading },
  )
  const uploadPdf = useAction(
    async () => {
      const stored = await chooseAndUpload({ extensions: ['pdf'], appidOverride: page.at })
      // Posters, PDFs and links share the one url field. A file that arrives after a switch of
      // kind would become the address of something else.
      if (!stored || form.value!.kind !== 'pdf') return false // or left behind
      form.value!.url = forceHttpsOss(stored.url)
      // Only an empty title is filled in, with at most 20 characters of the file's name: "议程.pdf"
      // gives "议程".
      if (!form.value!.title.trim()) form.value!.title = withoutExtension(stored.fileName).slice(0, 20)
      toastSuccess('PDF 上传成功')
    },
    { failed: 'PDF 上传失败', cut: 32, lock: uploading },
  )

  // Refs are unwrapped by reactive, so uploading and styling are used without .value.
  return reactive({
    page,
    tileId,
    context,
    form,
    submit,
    remove,
    styling,
    library,
    uploading,
    uploadIcon,
    uploadPdf,
    /** Only once the site around the tile is known, too */
    ready: computed(() => (context.state === 'filled' ? form.state : context.state)),
    load,
  })
}

export const editor = sharedByPage(useTileEditor)
