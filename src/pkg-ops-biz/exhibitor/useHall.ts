/*
 * Looks after the exhibitors' hall: which of two templates it uses, and the links and QR code for
 * the hall and for a single booth. Links to the hall ask for the site's base address each time
 * they are made, while a booth's link is computed from the loaded `site` and `template` and exists
 * only when both are known. Short links are made on request and kept, so that a second click just
 * copies. `showBooth` has to run before a booth's link can be copied, as it sets the exhibitor
 * that the link is for.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useShareLink } from '@/components/useShareLink.ts'
import { useSiteStyle } from '@/components/useSiteStyle.ts'
import { getMerchantTemplate, updateMerchantTemplate } from '@/services/api/exhibitors.ts'
import { copyText } from '@/services/clipboard.ts'
import { joined } from '@/services/format/facts.ts'
import { textOf } from '@/services/format/record.ts'
import { isMissing, isPermissionDeniedError } from '@/services/request.ts'
import { exhibitorDefaultSiteBase } from '@/services/settings.ts'
import { copyShortLink } from '@/services/shortLinks.ts'
import { buildExhibitorHallLink, buildExhibitorLink, resolveSiteBase } from '@/services/siteLinks.ts'
import type { Exhibitor } from './exhibitor.ts'

const badges: Record<string, string> = { new: '云展厅', classic: '经典展厅' }
/**
 * Whatever isn't "new", in any case of letters, counts as classic, so the rest of the code has two
 * values to deal with.
 */
const toTemplate = (sent: unknown) => (textOf(sent).toLowerCase() === 'new' ? 'new' : 'classic')

/** The server has no templates, or won't tell: then the hall looks as it always did. */
function classicIfRefused(error: unknown) {
  // Other errors go on to the loader. Otherwise a lost connection would pass for the classic
  // template, and booth links would be built on it.
  if (!isPermissionDeniedError(error) && !isMissing(error)) throw error
  return { merchantTemplate: 'classic' }
}

/** The exhibitors' hall on the attendee site: how it looks, and the links that lead into it. */
export function useHall(page: PageState) {
  const template = useSiteStyle({
    async load() {
      const asked = getMerchantTemplate(page.activityId, page.at)
      return toTemplate((await asked.catch(classicIfRefused)).merchantTemplate)
    },
    async save(value) {
      // A reply that leaves the template out is taken to confirm the value that was sent.
      const { merchantTemplate = value } = await updateMerchantTemplate(page.activityId, value, page.at)
      return toTemplate(merchantTemplate)
    },
    done: (value) => (value === 'new' ? '已切换为云展厅(新版)' : '已切换为经典列表'),
    failed: '切换前台风格失败',
  })

  const siteBase = () => resolveSiteBase(page.at, exhibitorDefaultSiteBase)
  const site = useLoad(siteBase)

  const linkOf = (baseUrl: string, targetUrl: string, businessId: string) => ({
    appid: page.at,
    baseUrl,
    targetUrl,
    businessId,
    businessType: 'merchant',
  })

  // The last message depends on the account: with one, the short link was tried and failed;
  // without one, the caller's own wording explains why the plain link was copied.
  const saidOf = (name: string, withoutAccount: string) => ({
    short: `${name}短链已生成并复制`,
    long: page.at ? '短链生成失败，已复制原链接' : withoutAccount,
  })

  // ---------- The hall ----------

  const shortLink = ref('')
  const copyShort = useAction(
    async () => {
      // The kept link is copied without a new request.
      if (shortLink.value) return copyText(shortLink.value, '展厅短链已复制')
      const base = await siteBase()
      const link = buildExhibitorHallLink(base, page.activityId)
      shortLink.value = await copyShortLink(
        linkOf(base, link, page.activityId),
        saidOf('展厅', '当前未锁定公众号，已复制展厅原链接'),
      )
    },
    { failed: '展厅链接加载失败，请检查网络后重试' },
  )

  const code = useShareLink()
  const share = () =>
    code.open(
      {
        title: '云展厅总入口二维码',
        subtitle: joined(page.name, shortLink.value ? `短链：${shortLink.value}` : '全部参展商总名录入口'),
        badge: shortLink.value ? '已配短链' : badges[template.style.value ?? ''],
        hint: '参会人员扫码即可浏览全部参展企业名录 · 长按可存图转发',
      },
      async () => {
        const url = buildExhibitorHallLink(await siteBase(), page.activityId)
        // The code itself holds the full address even when a short link exists. Only the text to
        // pass on prefers the short one.
        return { url, shareMessage: buildHallShareText(page.name, shortLink.value || url) }
      },
      '展厅链接加载失败，请检查网络后重试',
    )

  // ---------- One booth ----------

  const booth = shallowRef<Exhibitor>()
  const boothShortLink = ref('')

  /** A printed code can't be corrected: there is none before both the site and the template are known. */
  const waitsFor = reactive({
    state: computed(() => {
      // A failure outranks loading: for "loading" and "failed" the answer is "failed", so that a
      // retry can be offered without waiting for the other one.
      const states = [site.state, template.style.state]
      return ['failed', 'loading'].find((state) => states.includes(state)) ?? 'filled'
    }),
    error: computed(() => site.error ?? template.style.error),
    reload() {
      // Only what failed is loaded again; a part that has loaded or is still on its way is left
      // alone.
      for (const one of [site, template.style]) if (one.state === 'failed') void one.reload({ quiet: true })
    },
  })
  const boothLink = computed(() => {
    // While the template is being switched there is no link either, because `isNew` goes into the
    // address and could be outdated a moment later.
    if (!booth.value || !site.value || !template.style.value || template.change.busy) return undefined
    const isNew = template.style.value === 'new'
    return buildExhibitorLink(site.value, page.activityId, booth.value.id, isNew)
  })

  function showBooth(exhibitor: Exhibitor) {
    booth.value = exhibitor
    // The short link belongs to the exhibitor shown before. Kept, it would be copied for this one.
    boothShortLink.value = ''
    waitsFor.reload()
  }

  const copyBoothShort = useAction(
    async () => {
      if (boothShortLink.value) return copyText(boothShortLink.value, '展商短链已复制')
      // The link is put together before anything is awaited, so it belongs to the booth that was
      // open at the click. The assertions hold only while `boothLink` has a value.
      const link = linkOf(site.value!, boothLink.value!, booth.value!.id)
      // A late one would be taken for that of the next company
      const closed = new Promise((resolve) => watch(booth, resolve, { once: true }))
      boothShortLink.value = await copyShortLink(link, saidOf('展商', '未绑定公众号，已复制原链接'), closed)
    },
    { failed: '复制失败' },
  )

  return reactive({
    template,
    shortLink,
    copyShort,
    code,
    share,
    booth,
    boothLink,
    boothShortLink,
    waitsFor,
    showBooth,
    copyBoothShort,
    closeBooth: () => void (booth.value = undefined),
    // Both run unawaited, so the caller goes on at once and reads the outcome from `waitsFor`.
    load() {
      void site.reload({ quiet: true })
      void template.style.reload({ quiet: true })
    },
  })
}

export type Hall = ReturnType<typeof useHall>

const buildHallShareText = (conference: string, link: string) =>
  [
    `【${conference || '本次大会'} · 参展商名录与云展厅】`,
    '点击下方链接或长按识别二维码，即可在线浏览全部参展企业介绍与商务对接信息：',
    link,
  ].join('\n')
