/*
 * Shows and changes the main visuals, logos and background of a microsite. What is shown is
 * computed from `site.record`, and each action writes to the server and has `site.reload` in its
 * options instead of editing that record. Banners and logos are lists, so adding, removing and
 * replacing go through `merge`, which works out the new list from the record that `site.change`
 * hands over. The background is a single value and is written directly. The actions share one
 * `lock`, which the page sees as `busy`.
 */
import { computed, reactive, ref } from 'vue'
import type { LibraryPick } from '@/components/media/useLibraryPick.ts'
import type { PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { updateActivityLogo, updateActivityVisual } from '@/services/api/activities.ts'
import { chooseAction, toastSuccess } from '@/services/feedback.ts'
import { chooseAndUpload } from '@/services/files.ts'
import { textOf, type Row } from '@/services/format/record.ts'
import { forceHttpsOss } from '@/services/images.ts'
import { mergeVisuals, type ShownVisual } from '@/services/visuals.ts'
import { bannersOf, logosOf } from './siteSettings.ts'
import type { Site } from './useSite.ts'

type Source = 'album' | 'library'

/** Pictures of which a conference has several */
const kinds = {
  banner: {
    // `n` counts the pictures just added, while in `removing` it is the place of one picture,
    // counted from 1.
    added: (n: number) => `已添加 ${n} 张主视觉图`,
    uploaded: '主视觉图已添加',
    removed: '已移除该主图',
    library: '添加主视觉图（可多选）',
    removing: (n: number) => ({ title: '移除主视觉图', content: `确定移除第 ${n} 张主视觉图吗？` }),
  },
  logo: {
    added: (n: number) => `已追加 ${n} 张会议 Logo`,
    uploaded: '已新增会议 Logo',
    removed: '已移除该会议 Logo',
    library: '添加会议 Logo（可多选）',
    removing: (n: number, others: number) => ({
      title: '移除会议 Logo',
      content: `确定移除第 ${n} 张会议 Logo 吗？其余 ${others} 张 Logo 将保持不变。`,
    }),
  },
}
type PictureKind = keyof typeof kinds

/** Main visuals, logos and background. One change at a time. */
export function useVisuals(page: PageState, site: Site, library: LibraryPick) {
  const banners = computed(() => bannersOf(site.record))
  const logos = computed(() => logosOf(site.record))

  // One ref for every action: a merge writes a whole list, so two running together could each drop
  // what the other had changed.
  const lock = ref(false)
  const onSite = { lock, reload: site.reload }

  async function fromAlbum() {
    const options = { mediaType: 'image', appidOverride: page.at } as const
    // The upload may yield nothing. Callers treat an empty result as "nothing chosen" and stop
    // before writing.
    return forceHttpsOss((await chooseAndUpload(options))?.url)
  }
  const one = async (from: Source, title: string) =>
    from === 'album' ? fromAlbum() : forceHttpsOss(await library.pick({ title, acceptType: 'image' }))

  const setVisual = (fields: Row) => updateActivityVisual({ id: page.activityId, ...fields }, page.at)
  const setLogo = (logo: string) => updateActivityLogo(page.activityId, logo, page.at)
  // The new list is built from `now`, not from the computed `banners` or `logos`. Banners pass on
  // the stored field itself; logos are first collected by `logosOf` and joined with commas.
  const merge = (kind: PictureKind, change: Parameters<typeof mergeVisuals>[1]) =>
    site.change((now: Row) =>
      kind === 'banner'
        ? setVisual({ mobileBanner: mergeVisuals(now.mobileBanner, change) })
        : setLogo(mergeVisuals(logosOf(now).join(), change)),
    )

  const add = useAction(
    async (kind: PictureKind, from: Source) => {
      const { library: title, uploaded, added: said } = kinds[kind]
      // The album gives one picture at most, and `filter` turns an empty result into an empty
      // list. The library can give several, so both ways end in the same shape.
      const added =
        from === 'album'
          ? [await fromAlbum()].filter(Boolean)
          : (await library.pickMany({ title, acceptType: 'image' })).map(forceHttpsOss)
      if (!added.length) return false
      await merge(kind, { added })
      toastSuccess(from === 'album' ? uploaded : said(added.length))
    },
    { ...onSite, failed: '添加图片失败' },
  )

  const remove = useAction(
    async (kind: PictureKind, gone: ShownVisual) => {
      await merge(kind, { gone })
      toastSuccess(kinds[kind].removed)
    },
    {
      // `place` counts from 0. Removing the picture at place 0 of 3 asks about number 1 and says
      // that 2 others stay; the text for banners ignores the second number.
      ask: (kind, { urls, place }) => ({
        ...kinds[kind].removing(place + 1, urls.length - 1),
        confirmText: '确认移除',
        tone: 'danger',
      }),
      ...onSite,
      failed: '移除图片失败',
    },
  )

  const replaceLogo = useAction(
    async (gone: ShownVisual) => {
      const ways = [{ label: '从云素材库替换' }, { label: '从手机相册上传替换' }]
      const way = await chooseAction({ title: '替换会议 Logo', actions: ways })
      // Compares with null because 0 is a valid answer, the first entry; `!way` would take it for
      // a cancel.
      if (way === null) return false
      // Depends on the order of `ways`: 0 is the library, 1 the album.
      const url = await one(way ? 'album' : 'library', '替换当前会议 Logo')
      if (!url) return false
      // Removal and addition travel in one merge, so a failure can't leave the old logo removed
      // and the new one missing.
      await merge('logo', { gone, added: [url] })
      toastSuccess('该会议 Logo 已替换')
    },
    { ...onSite, failed: '替换 Logo 失败' },
  )

  const clearLogos = useAction(
    async () => {
      // Skips `merge`, since an empty text replaces the whole list whatever it holds.
      await setLogo('')
      toastSuccess('已清空全部会议 Logo')
    },
    {
      ask: () => ({
        title: '清空全部会议 Logo',
        content: `确定清空全部 ${logos.value.length} 张会议 Logo 吗？`,
        confirmText: '确认清除',
        tone: 'danger' as const,
      }),
      ...onSite,
      failed: '清空 Logo 失败',
    },
  )

  const setBackground = useAction(
    async (from: Source) => {
      const background = await one(from, '选择页面背景图')
      if (!background) return false
      await setVisual({ background })
      toastSuccess('背景图已更新')
    },
    { ...onSite, failed: '更新背景图失败' },
  )
  const clearBackground = useAction(
    async () => {
      // An empty text clears the background; only this field and the id are sent, so the banners
      // aren't part of the request.
      await setVisual({ background: '' })
      toastSuccess('背景图已清除')
    },
    {
      ask: () => ({
        title: '清除页面背景图',
        content: '确定清除当前微站页面背景图吗？',
        confirmText: '确认清除',
        tone: 'danger' as const,
      }),
      ...onSite,
      failed: '清除背景图失败',
    },
  )

  return reactive({
    banners,
    logos,
    background: computed(() => textOf(site.record.background)),
    busy: lock,
    add,
    remove,
    replaceLogo,
    clearLogos,
    setBackground,
    clearBackground,
    // Opens the library for managing only: the pick is ignored, and neither the lock nor the site
    // is touched.
    manageLibrary: () => void library.pick({ acceptType: 'all', mode: 'manage' }),
  })
}

export type Visuals = ReturnType<typeof useVisuals>
