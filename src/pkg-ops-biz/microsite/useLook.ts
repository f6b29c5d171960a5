/*
 * Works out which template and colour theme the site wears, and carries out changes to them. The
 * first composable derives its state from the site's record, so a change shown there ahead of the
 * server's answer shows here as well. The second writes the theme or template through the site and
 * then adjusts tiles where the template depends on the theme. A recommendation goes from picture
 * analysis through theme matching to the same action that a manual choice uses.
 */
import { computed, reactive } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { analyzeActivityTheme, updateActivityTemplateId } from '@/services/api/activities.ts'
import { listSysTemplateCategories } from '@/services/api/microsite.ts'
import { hostDialog, toastSuccess } from '@/services/feedback.ts'
import { rowsOf, textsOf, type Row } from '@/services/format/record.ts'
import { demoIconThemes, demoIconSetOf } from '@/services/tables/tileIcons.ts'
import { templateKind } from '@/services/tables/tiles.ts'
import { readTemplates } from '../tiles/tileContext.ts'
import { templateIdOf, themeGradientSets, themeKeyOf, type ThemePreset } from '../tiles/themes.ts'
import { matchThemePreset } from './matchTheme.ts'
import { bannersOf } from './siteSettings.ts'
import type { Site } from './useSite.ts'
import type { TileChange, Tiles } from './useTiles.ts'

const toTemplate = (row: Row) => textsOf(row, 'templateCode', 'name', 'url', 'categoryCode', 'categoryName')
type SiteTemplate = ReturnType<typeof toTemplate>

export const templateNameOf = ({ name, templateCode }: SiteTemplate) => name || `模板 ${templateCode}`

/** Which template and which theme the site wears. */
export function useLook(page: PageState, site: Site) {
  const stored = useLoad(() => readTemplates(page.at, page.at))
  const templates = computed(() => (stored.value ?? []).map(toTemplate))
  const categories = useLoad(async () => {
    const { result, list, data } = await listSysTemplateCategories(page.at)
    // The rows may arrive under any of three names; categories without a code are then dropped.
    return rowsOf(result ?? list ?? data)
      .map((row) => textsOf(row, 'categoryCode', 'categoryName'))
      .filter(({ categoryCode }) => categoryCode)
  })

  const templateId = computed(() => templateIdOf(site.record))
  const templateName = computed(() => {
    // The name can be missing while the templates still load or when the code isn't among them;
    // the id then stands in.
    const template = templates.value.find(({ templateCode }) => templateCode === templateId.value)
    if (template?.name) return template.name
    return templateId.value === '900' ? '自定义长图热区' : `模板 ${templateId.value}`
  })
  const themeKey = computed(() => themeKeyOf(site.record))

  return reactive({ stored, templates, categories, templateId, templateName, themeKey })
}

export type Look = ReturnType<typeof useLook>

/** Changes of the look, which may change the tiles, too. */
export function useLookActions(page: PageState, site: Site, look: Look, tiles: Tiles) {
  /** What a theme does to the tiles: some templates colour them, some have icons in its colours. */
  async function changesFor({ key }: ThemePreset): Promise<TileChange[]> {
    // Template 1 colours its tiles and the template72 kind has themed icons; for others a theme
    // change leaves the tiles alone.
    const isColoured = look.templateId === '1'
    if (!isColoured && templateKind(look.templateId) !== 'template72') return []
    // The changes are computed from the loaded tiles. Going on without them would find nothing to
    // change and report success.
    if (tiles.list.state !== 'filled' && !(await tiles.reload())) throw new Error('部分栏目更新失败')
    if (isColoured) {
      const gradients = themeGradientSets[key]
      // Gradients are dealt out in turn, to top tiles only: with three gradients, the fourth tile
      // gets the first again.
      return tiles.tree.top.map(({ id }, n) => ({ id, gradient: gradients[n % gradients.length]! }))
    }
    // A theme without icons of its own borrows the set that is assigned to it.
    const set = demoIconThemes.some((theme) => theme.key === key) ? key : demoIconSetOf(key)
    return tiles.tiles.flatMap(({ id, mobileIcon }) => {
      // Swaps the set within the file name and keeps the icon: cms-demo-ocean-icon-hotel.png
      // becomes cms-demo-mint-icon-hotel.png for mint.
      const icon = mobileIcon.replace(/cms-demo-\w+(-icon-\w+\.png)/i, `cms-demo-${set}$1`)
      // Other pictures and icons already in the set come out unchanged and are left out of the
      // update.
      return icon === mobileIcon ? [] : { id, mobileIcon: icon }
    })
  }

  const applyTheme = useAction(
    async (preset: ThemePreset) => {
      // Comes before the tiles: set throws when the server refuses, so they don't take the colours
      // of a theme that wasn't stored.
      await site.set({ cmsThemeJson: JSON.stringify(preset.theme) })
      const changes = await changesFor(preset)
      if (changes.length && !(await tiles.update(changes))) throw new Error('部分栏目更新失败')
      toastSuccess(`已切换「${preset.name}」`)
    },
    { failed: '切换主题失败', recheck: site.reload, refused: site.reload },
  )

  const recommend = useAction(
    async () => {
      // Presumes at least one banner, as the first is what gets analysed.
      const { result } = await analyzeActivityTheme(bannersOf(site.record)[0]!, page.at)
      // Null becomes undefined so that the defaults of matchThemePreset apply, a hue of 200 and no
      // sample.
      const preset = matchThemePreset(result?.hue ?? undefined, result?.sampleColor ?? undefined)
      const color = result?.sampleColor || preset.theme.primaryColor
      const question = {
        title: '智能配色推荐',
        content: `从主视觉提取到主色 ${color}，推荐匹配「${preset.name}」主题，是否立即应用？`,
        confirmText: '立即应用',
      }
      // Not awaited: applying is an action of its own, with its own failure message.
      if (await hostDialog.confirm(question)) void applyTheme(preset)
    },
    { failed: '主视觉分析失败' },
  )

  const switchTemplate = useAction(
    async (template: SiteTemplate) => {
      const { templateCode: templateId } = template
      // The template has its own request, which replaces set's usual save; showing it early and
      // turning it back work as for other fields.
      await site.set({ templateId }, () => updateActivityTemplateId(page.activityId, templateId, page.at))
      toastSuccess('模板已切换')
      if (tiles.tiles.length && templateId !== '900') void offerIcons()
    },
    {
      ask: (template) => ({
        title: '切换微站模板',
        content: `确定将当前会议切换为「${templateNameOf(template)}」吗？`,
        confirmText: '确认切换',
      }),
      failed: '切换模板失败',
      recheck: site.reload,
      refused: site.reload,
    },
  )

  async function offerIcons() {
    const question = {
      title: '同步统一图标风格',
      content: '是否顺手将九宫格全部栏目图标切换为新模板的配套风格？',
      confirmText: '立即同步',
      cancelText: '暂不',
    }
    if (await hostDialog.confirm(question)) void tiles.unify()
  }

  return { applyTheme, recommend, switchTemplate }
}
