/*
 * Gathers online files for a reading from three places: the library list, the picker and what the
 * microsite hands over or suggests. Images collect in `chosen`, which holds at most `MOST` files,
 * until `readChosen` sends them off together; PDFs from the picker skip it and are read at once.
 * Both readings share the desk's `lock`. `startCloud` has to run for the microsite's files to
 * appear, since it alone loads the hint and takes the preload.
 */
import { computed, ref, watch } from 'vue'
import { toOssAsset } from '@/components/media/ossAsset.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { readCmsAgendaHint, takeAgendaPreload, type CmsAgendaCandidate } from '@/services/agendaHandoff.ts'
import { listOssFiles } from '@/services/api/oss.ts'
import { showHostToast, toastSuccess } from '@/services/feedback.ts'
import { isSameFile } from '@/services/format/fileName.ts'
import { MOST, type SourceDesk, type SourceFile } from './useSourceDesk.ts'

const urlOf = ({ url }: SourceFile) => url
/**
 * A url for which `toOssAsset` answers with an empty list drops out here.
 */
const toFiles = (urls: string[]) =>
  urls.flatMap((url) => toOssAsset({ url })).map(({ url, fileName }) => ({ url, name: fileName }))

/** Files that are online: of the library, and what the microsite offers. */
export function useCloudSource({ page, kind, lock, give, readFiles }: SourceDesk) {
  const chosen = ref<SourceFile[]>([])
  // Counts from 1, so that 0 means not chosen and the result serves as a condition too: the third
  // file gives 3, an unknown one -1 + 1 = 0.
  const placeOf = (url: string) => chosen.value.findIndex((file) => isSameFile(file.url, url)) + 1

  function toggle(file: SourceFile) {
    const place = placeOf(file.url)
    if (place) chosen.value.splice(place - 1, 1)
    else if (chosen.value.length < MOST) chosen.value.push(file)
    else showHostToast(`单次最多同时选择 ${MOST} 份素材`)
  }

  const readChosen = useAction(
    async () => {
      await readFiles(chosen.value, `云素材/微站 ${chosen.value.length} 份合并识别`)
      // Not reached if `readFiles` throws.
      give(chosen.value.map(urlOf))
    },
    { failed: '启动识别失败', lock },
  )
  const readPdfs = useAction((files: SourceFile[]) => readFiles(files, `云素材 PDF ${files.length} 份`), {
    failed: '启动云素材解析失败',
    lock,
  })

  const library = useLoad(
    async (appid) => {
      const query = { fileType: 'image', page: 1, limit: 30, sidx: 'id', order: 'desc' }
      const { page: found } = await listOssFiles(
        { ...query, ...(appid && { appid, forceAppidScope: 1 }) },
        appid,
      )
      const rows = found?.list ?? []
      return rows.flatMap((row) =>
        toOssAsset(row).map(({ key, url, fileName }) => ({
          key,
          url,
          name: row.fileName || row.name || fileName,
        })),
      )
    },
    () => page.at,
  )
  // The library loads when the cloud tab is first opened, not with the page. `startCloud` sets
  // `kind` as well and so sets this off.
  watch(kind, (now) => {
    if (now === 'cloud' && library.value === undefined) void library.reload()
  })

  /** The whole library: for `chosen`, or for PDFs that are read at once */
  const picking = ref<'cloud' | 'doc'>()
  // `MOST` limits `chosen` alone, so a full choice doesn't keep PDFs from being picked.
  function pick(wanted: 'cloud' | 'doc') {
    if (wanted === 'doc' || chosen.value.length < MOST) picking.value = wanted
    else showHostToast(`单次最多选择 ${MOST} 份素材，请先取消部分已选项`)
  }
  function take(urls: string[]) {
    const files = toFiles(urls)
    // Has to be read before the next line closes the picker and clears it.
    const isForTask = picking.value === 'doc'
    picking.value = undefined
    if (isForTask) return void (files.length && readPdfs(files))
    // Files chosen already go first, so that they use up no room: with two places left, four files
    // of which one is chosen leave three, and the first two of those are added.
    const added = files.filter(({ url }) => !placeOf(url)).slice(0, MOST - chosen.value.length)
    chosen.value.push(...added)
    if (added.length) toastSuccess(`已加入 ${added.length} 份云素材`)
  }

  // ---------- What the microsite offers ----------

  const handed = ref<CmsAgendaCandidate[]>([])
  const hint = useLoad(() => readCmsAgendaHint(page.activityId, page.at))
  const candidates = computed(() => {
    const all = [...handed.value, ...(hint.value?.agendaCandidates ?? [])]
    // Of entries for the same file the first one stays, so a handed-over file wins over the same
    // one in the hint.
    return all.filter(({ fileUrl }, n) => all.findIndex((one) => isSameFile(one.fileUrl, fileUrl)) === n)
  })

  /** Answers whether the page was opened with files. */
  function startCloud(): boolean {
    // Not waited for: the handed files show at once, and the hint's candidates join them when they
    // arrive.
    void hint.reload()
    handed.value = takeAgendaPreload(page.activityId)
    if (!handed.value.length) return false
    kind.value = 'cloud'
    // Replaces any earlier choice. Files beyond `MOST` aren't lost: they stay among `candidates`.
    chosen.value = handed.value.slice(0, MOST).map(({ fileUrl, title }) => ({ url: fileUrl, name: title }))
    give(chosen.value.map(urlOf))
    showHostToast(`已带入 ${chosen.value.length} 份议程素材`)
    return true
  }

  return {
    startCloud,
    chosen,
    placeOf,
    toggle,
    readChosen,
    library,
    picking,
    pick,
    take,
    candidates,
  }
}
