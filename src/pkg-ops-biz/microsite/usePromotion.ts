/*
 * Builds the links that lead attendees to the site, copies them in short form, and edits the card
 * shown with a shared link. Links join a resolved base address, an entry's route and the
 * conference's id. The card's form reads the record anew and saves through the site, which is then
 * reloaded.
 */
import { reactive, shallowRef } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import { textOf, textsOf } from '@/services/format/record.ts'
import { copyShortLink } from '@/services/shortLinks.ts'
import { buildSiteLink, resolveSiteBase } from '@/services/siteLinks.ts'
import { micrositePromoEntries, shareCardOf, type PromoEntry, type ShareCard } from './siteSettings.ts'
import type { Site } from './useSite.ts'

/** What brings attendees to the site: links, codes, and the card that a shared link shows in a chat. */
export function usePromotion(page: PageState, site: Site) {
  /** The tenant's attendee site, else the one that the conference names */
  const resolveBase = () => resolveSiteBase(page.at, textOf(site.record.baseUrl) || undefined)
  const base = useLoad(resolveBase)

  // Gives no link while the base is unknown. For id 42 the hotel entry ends in
  // "hotel/index?id=42".
  const linkOf = ({ route }: PromoEntry, baseUrl = base.value) =>
    baseUrl && buildSiteLink(baseUrl, route + encodeURIComponent(page.activityId))

  const copy = useAction(
    async (entry: PromoEntry) => {
      // A tap may come before the base has loaded, or after that failed; it is then resolved here
      // and handed to linkOf explicitly, since base.value is still empty.
      const baseUrl = base.value ?? (await resolveBase())
      const link = {
        appid: page.at,
        baseUrl,
        targetUrl: linkOf(entry, baseUrl)!,
        businessType: entry.key,
        businessId: page.activityId,
      }
      const { label } = entry
      await copyShortLink(link, { short: `${label}短链已复制`, long: `${label}链接已复制` })
    },
    { failed: '复制失败' },
  )

  const card = useRecordForm({
    name: '分享卡片',
    // Asks the server instead of using the record on screen, so editing starts from what is stored
    // now.
    load: async () => (await site.read()).record,
    toForm: (record = {}): ShareCard => textsOf(record, 'shareTitle', 'shareDesc', 'shareUrl'),
    // The title runs through the same fallbacks as the card, so an empty field shows the title
    // that attendees will get.
    ask: (): HostModalOptions => ({
      title: '保存微信分享卡片',
      content: `确定保存当前微信转发标题「${shareCardOf(site.record, card.value!).title}」与分享卡片设置吗？`,
      confirmText: '确认保存',
    }),
    async save(form, _record, touched) {
      // Sends just the touched fields, trimmed, so a colleague's change to another field isn't
      // overwritten. With nothing touched no request is made.
      const changed = Object.fromEntries([...touched].map((name) => [name, form[name].trim()]))
      if (touched.size) await site.save(changed)
      toastSuccess('微信分享卡片已保存')
    },
    reload: site.reload,
    failed: '保存分享卡片失败',
  })

  /** The entry whose code is held up */
  const shown = shallowRef<PromoEntry>()

  return reactive({
    base,
    linkOf,
    copy,
    card,
    shown,
    editCard: () => card.open(page.activityId),
    showHome: () => (shown.value = micrositePromoEntries[0]),
    copyHome: () => copy(micrositePromoEntries[0]!),
  })
}
