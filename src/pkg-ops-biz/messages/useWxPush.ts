/*
 * Pushes one template to the followers that a filter selects. Opening sets the template, fills a
 * form from it and starts loading the tags and a count of matching followers. The count carries
 * the filter it was made for, so it shows only while the form still says the same. ask keeps the
 * request in asked, counts again and words the question; save sends what is in asked, so it relies
 * on ask having run.
 */
import { computed, reactive, shallowRef, watch } from 'vue'
import { useLoad } from '@/components/useLoad.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { listWxUsers, listWxUserTags, sendWxTemplateMsgBatch } from '@/services/api/wechat.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { rowsOf, textOf } from '@/services/format/record.ts'
import { lostReplies, UNSURE } from '@/services/lostReplies.ts'
import { unlessDenied } from '@/services/request.ts'
import { useInputs } from './inputs.ts'
import type { MessageDesk } from './messageDesk.ts'
import { shortened } from './useSmsSend.ts'
import {
  buildWxTemplateFields,
  renderWxTemplatePreview,
  wrongInWxPush,
  wxPushBody,
  type WxMsgTemplate,
} from './wxTemplates.ts'

/**
 * An empty text means no restriction on that field: count leaves such entries out of its query.
 */
const everybody = { tagid: '', nickname: '', province: '', city: '', remark: '', qrScene: '' }
const newestFirst = { page: 1, sidx: 'subscribe_time', order: 'desc' }
const SAMPLES = 5

const toForm = (template?: WxMsgTemplate) => ({
  fields: template ? buildWxTemplateFields(template) : [],
  url: template?.url ?? '',
  miniAppid: textOf(template?.miniprogram.appid),
  miniPath: textOf(template?.miniprogram.pagePath),
  filter: everybody,
})
type Push = ReturnType<typeof toForm>

/** One template goes to all followers whom the filter names: they are counted before it is asked about. */
export function useWxPush(desk: MessageDesk, reload: (how: { quiet: true }) => unknown) {
  const inputs = useInputs().wechat
  const template = shallowRef<WxMsgTemplate>()
  // Trimmed so that stray spaces don't make another filter. The keys come in the same order each
  // time, which the JSON comparisons below depend on. The account is part of it, so a count made
  // for another account doesn't match either.
  const filterOf = ({ filter }: Push) => {
    const trimmed = Object.entries(filter).map(([name, text]) => [name, text.trim()])
    const texts = Object.fromEntries(trimmed) as typeof everybody
    return { ...newestFirst, appid: desk.wechatAppid, ...texts, qrSceneStr: texts.qrScene }
  }

  async function count(filter: ReturnType<typeof filterOf>) {
    // Empty entries leave the query, but the full filter is returned with the result so that it
    // can be compared later.
    const named = Object.entries(filter).filter(([, value]) => value !== '')
    const query = { ...Object.fromEntries(named), limit: 10 }
    const { page } = await listWxUsers(query, desk.wechatAppid)
    const found = rowsOf(page?.list)
    const names = found.slice(0, SAMPLES).map(({ nickname, openid }) => textOf(nickname) || textOf(openid))
    // Without a total the rows of the one requested page are counted. Followers without a nickname
    // are named by their openid.
    return { filter, total: Number(page?.totalCount ?? found.length), names }
  }
  const followers = useLoad(
    (filter) => count(filter!),
    () => form.value && filterOf(form.value),
  )
  /** Of the filter as it stands now: another one hasn't been counted */
  const counted = computed(() => {
    // If the count was made with an empty city and 'Rome' is typed afterwards, the two texts
    // differ and no count shows until followers has loaded again.
    const isCurrent =
      form.value && JSON.stringify(followers.value?.filter) === JSON.stringify(filterOf(form.value))
    return isCurrent ? followers.value : undefined
  })

  const tags = useLoad(
    async () => {
      // Tags without an id are dropped, as the filter couldn't name them. A size of 0 is still
      // shown, as in 'VIP (0)'; only an undefined one leaves the label bare.
      const { list, data } = await listWxUserTags(desk.wechatAppid)
      return (list ?? data ?? [])
        .map(({ id, name, count: size }) => ({ value: normalizeId(id), label: textOf(name), size }))
        .filter(({ value }) => value)
        .map(({ value, label, size }) => ({
          value,
          label: size === undefined ? label : `${label} (${size})`,
        }))
    },
    () => form.opened,
  )

  const preview = computed(() =>
    renderWxTemplatePreview(template.value?.content ?? '', form.value?.fields ?? []),
  )

  // Needs a template, which open sets before it opens the form.
  const bodyOf = (push: Push) => ({
    wxUserFilterParams: filterOf(push),
    templateId: template.value!.templateId,
    ...wxPushBody(push),
  })
  /** As it was when it was asked about: nothing else is sent */
  let asked: ReturnType<typeof bodyOf>

  async function ask(): Promise<{ title: string; content: string; confirmText: string }> {
    // Built before the wait, so that the count and the later send go by the same filter.
    asked = bodyOf(form.value!)
    const found = await unlessDenied(count(asked.wxUserFilterParams))
    // The number would belong to the former state and the preview to the present one, so the
    // question is prepared anew until the form holds still during a count.
    if (JSON.stringify(asked) !== JSON.stringify(bodyOf(form.value!))) return ask() // typed meanwhile
    // A total of 0 and a missing result both get the general wording, which promises no number.
    const whom = found?.total
      ? `预计向 ${found.total} 位符合筛选条件的公众号粉丝推送`
      : '将按当前筛选条件向公众号粉丝库执行后台推送（若无筛选条件则面向全部关注粉丝）'
    const lines = [`模板：${template.value!.title}`, `范围：${whom}`, `预览：${shortened(preview.value)}`]
    return {
      title: '确认批量发送微信模板消息',
      content: [...lines, '', '发送提交后无法撤回，确定继续？'].join('\n'),
      confirmText: '确认群发',
    }
  }

  const form = useRecordForm<never, Push>({
    name: '群发消息',
    toForm: () => toForm(template.value),
    wrong: wrongInWxPush,
    ask,
    async save() {
      // Goes to the account kept in asked, as the desk may have moved to another one while the
      // question was open.
      await sendWxTemplateMsgBatch(asked, asked.wxUserFilterParams.appid)
      toastSuccess('已提交后台批量推送', 2400)
      inputs.mode = 'logs'
    },
    failed: '群发失败',
    unsure: `${UNSURE}\n`,
    lost: lostReplies.push,
    reload,
  })

  function open(chosen: WxMsgTemplate) {
    // The order matters: toForm reads the template when the form opens, and the count takes its
    // filter from the form.
    template.value = chosen
    form.open()
    void tags.reload({ quiet: true })
    void followers.reload({ quiet: true })
  }
  // Only a change from one tag value to another counts anew. Opening and closing pass through
  // undefined and are skipped, since open starts a count itself. The typed fields aren't watched
  // here; editing them just hides the old count.
  watch(
    () => form.value?.filter.tagid,
    (now, before) => now !== undefined && before !== undefined && followers.reload(),
  )

  return reactive({ form, template, followers, counted, tags, preview, open })
}
