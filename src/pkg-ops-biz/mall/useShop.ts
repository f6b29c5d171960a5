/*
 * Gathers the state and actions of one mall into a single reactive object. The settings that
 * `read` fetches feed the open flag and the shop's own name, and these in turn feed the
 * confirmation texts, the entry code and the displayed name. The switch and the settings form both
 * write through `saveMallConfig` and are given `settings.reload`, so the loaded copy can catch up.
 * Banners keep a list of their own, apart from the settings.
 */
import { computed, reactive } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { useShareLink } from '@/components/useShareLink.ts'
import {
  deleteMallBanners,
  getMallConfig,
  listMallBanners,
  saveMallBanner,
  saveMallConfig,
} from '@/services/api/mall.ts'
import { toastSuccess } from '@/services/feedback.ts'
import type { Lamp } from '@/services/format/labels.ts'
import { isOne, textOf, type Row } from '@/services/format/record.ts'
import { forceHttpsOss } from '@/services/images.ts'
import { buildMallLink, resolveSiteBase } from '@/services/siteLinks.ts'
import { shopBody, shopClash, shopFault, toMallBanner, toShopForm, type MallBanner } from './shop.ts'
import { useEntries } from './useEntries.ts'

export const shopStateOf = (isOpen?: boolean): Lamp =>
  isOpen ? { label: '营业中', tone: 'ok' } : { label: '已打烊', tone: 'slate' }

/** The shop as its buyers meet it: open or closed, its terms, its banners and its door. */
export function useShop(at: string, accountName: () => string) {
  // Takes `result`, or `data` where `result` is null or undefined. It throws if neither is there,
  // so the callers below never build a save on an absent configuration.
  async function read(): Promise<Row> {
    const { result, data } = await getMallConfig(at)
    const settings = result ?? data
    if (!settings) throw new Error('未获取到店铺配置数据，请点击重试')
    return settings
  }
  const settings = useLoad(read)
  // Stays undefined until settings are there; `showDoor` then leaves the badge out instead of
  // calling the shop closed.
  const isOpen = computed(() => settings.value && isOne(settings.value.enabled))
  const ownName = computed(() => textOf(settings.value?.shopName))

  const toggle = useAction(
    async (opens: boolean) => {
      // Reads again right before saving, because the save sends the whole configuration: the
      // spread keeps the other fields at their latest values, and `enabled` comes last so that it
      // wins, as 1 or 0.
      await saveMallConfig({ ...(await read()), enabled: Number(opens) }, at)
      toastSuccess(opens ? '商城已开启营业' : '商城已打烊')
    },
    {
      ask(opens) {
        const name = ownName.value || accountName()
        return opens
          ? {
              title: '确认开启商城营业',
              content: `确定开启「${name}」对外营业吗？`,
              confirmText: '确认开启',
            }
          : {
              title: '确认商城打烊',
              content: `确定将「${name}」设为打烊状态吗？打烊后前台将暂停展示商城商品。`,
              confirmText: '确认打烊',
              tone: 'danger',
            }
      },
      failed: '切换营业状态失败',
      reload: settings.reload,
    },
  )

  const form = useRecordForm({
    name: '店铺配置',
    load: read,
    toForm: toShopForm,
    wrong: shopFault,
    clash: shopClash,
    async save(typed, sent) {
      // Fields of `sent` that `shopBody` doesn't produce go back unchanged; where both have one,
      // the typed value wins.
      await saveMallConfig({ ...sent, ...shopBody(typed) }, at)
      toastSuccess('店铺配置已保存')
    },
    reload: settings.reload,
  })

  const banners = useEntries({
    word: '轮播图',
    async read() {
      const reply = await listMallBanners(at)
      // An empty `list` is an answer too and doesn't fall through to `data`.
      return (reply.list ?? reply.data ?? []).map(toMallBanner)
    },
    more: (banner?: MallBanner) => ({
      linkType: banner?.linkType ?? 'none',
      linkId: banner?.linkId ?? '',
    }),
    // Returns the first fault found, or an empty string for none. Only a link type other than
    // 'none' needs a target.
    wrong({ name, imageUrl, linkType, linkId }) {
      if (!name.trim()) return '请输入轮播图名称'
      if (!imageUrl.trim()) return '请上传或选择轮播图片'
      if (linkType === 'none' || linkId) return ''
      return linkType === 'product' ? '请选择轮播跳转商品' : '请选择轮播跳转分类'
    },
    // For an existing banner whose `linkType` wasn't touched, the stored `link` is sent as it was.
    // Otherwise the link comes from the form, with a null `linkId` for 'none'.
    body: ({ name, imageUrl, linkType, linkId }, banner, touched) => ({
      title: name.trim(),
      imageUrl: forceHttpsOss(imageUrl),
      ...(banner && !touched.has('linkType')
        ? banner.link
        : { linkType, linkId: linkType === 'none' ? null : linkId }),
    }),
    save: (body) => saveMallBanner(body, at),
    remove: (ids) => deleteMallBanners(ids, at),
    removal: ({ name }) => ({ title: '确认删除轮播图', content: `确定删除首页轮播图「${name}」吗？` }),
  })

  const door = useShareLink()
  const showDoor = () =>
    door.open(
      {
        title: '伴手礼商城用户端入口码',
        subtitle: ownName.value || accountName(),
        badge: isOpen.value === undefined ? undefined : shopStateOf(isOpen.value).label,
        hint: '微信扫一扫直达商城首页 · 长按码图可保存发群或配公众号菜单',
      },
      async () => {
        const url = buildMallLink(await resolveSiteBase(at))
        // The fixed name at the end keeps the brackets in the message from being empty.
        const name = ownName.value || accountName() || '伴手礼商城'
        return { url, shareMessage: `欢迎光临【${name}】精选伴手礼与周边好物，点击链接直达选购：\n${url}` }
      },
      '生成入口码失败，请稍后重试',
    )

  return reactive({
    settings,
    isOpen,
    toggle,
    form,
    banners,
    door,
    showDoor,
    name: computed(() => ownName.value || `${accountName()}商城`),
  })
}
