import { reactive, ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { guestBatchSetCategory } from '@/services/api/expertCategories.ts'
import { guestSendInfoSms, guestSendTaskNoticeSms, guestSendTripSms } from '@/services/api/expertNotices.ts'
import { guestUpdate } from '@/services/api/experts.ts'
import { guestTripBatchRecognizePending } from '@/services/api/expertTrips.ts'
import { copyText } from '@/services/clipboard.ts'
import {
  chooseAction,
  hideHostLoading,
  showHostLoading,
  toastInfo,
  toastSuccess,
} from '@/services/feedback.ts'
import { openAttachment } from '@/services/files.ts'
import { namesInQuestion } from '@/services/format/facts.ts'
import { countOf } from '@/services/format/record.ts'
import { attendOptions, type AttendOption, type Expert } from '../experts/expert.ts'
import { maskMobile } from '../experts/masks.ts'
import type { ArchiveGuest } from '../experts/newExpert.ts'
import { askTaskNotice } from '../experts/taskNotice.ts'
import { useExpertDeletion } from '../experts/useExpertDeletion.ts'
import { useExpertLink } from '../experts/useExpertLink.ts'
import { useNewExpert } from '../experts/useNewExpert.ts'
import type { GuestCategory } from './category.ts'

interface GuestDesk {
  page: PageState
  filter: { categoryId: string }
  selection: {
    ids: string[]
    names: string[]
    picked: Expert[]
    picking: boolean
    pick: (on: boolean) => void
  }
  categories: { value?: GuestCategory[] }
  reload: () => unknown
}

/** What can be done with one expert, or with all that are ticked. */
export function useGuestActions({ page, filter, selection, categories, reload }: GuestDesk) {
  const lock = ref(false)
  const write = { lock, reload }
  const message = { ...write, unsure: '上次提交结果未确认，可能已经发出。' }
  const link = useExpertLink(page)
  const nameOf = ({ name }: Expert) => name || '专家'
  const ticked = () => namesInQuestion(selection.names, '位')

  // ---------- A new one ----------

  const adding = useNewExpert({
    ...{ page, ...write },
    more: () => ({
      categoryId: filter.categoryId,
      isAttend: attendOptions[0].value as AttendOption['value'],
      remark: '',
    }),
    wrong: ({ name }) => (name.trim() ? '' : '请填写专家姓名'),
    body: ({ categoryId, isAttend, remark }) => ({
      ...(categoryId && { categoryId }),
      ...(remark.trim() && { specialMark: remark.trim() }),
      ...(isAttend !== -1 && { isAttend }),
    }),
    done: ({ name }) => toastSuccess(`已新增专家「${name.trim()}」`),
  })

  function takeArchived(guest: ArchiveGuest) {
    adding.take(guest)
    toastSuccess(`已带入往期专家「${guest.name}」档案`)
  }

  // ---------- One of them ----------

  const setAttendance = useAction(
    async ({ id }: Expert, { value, label }: AttendOption) => {
      const isAttend = value === -1 ? null : value
      await guestUpdate({ id, activityId: page.activityId, isAttend }, page.at)
      toastSuccess(`已更新为「${label}」`)
    },
    { ...write, failed: '更新参会状态失败' },
  )
  async function changeGuestAttendance(expert: Expert) {
    const actions = attendOptions.map(({ value, label, desc }) => ({
      label: value === expert.isAttend ? `${label}（当前）` : label,
      desc,
    }))
    const chosen = await chooseAction({ title: `修改「${nameOf(expert)}」参会状态`, actions })
    if (chosen !== null) await setAttendance(expert, attendOptions[chosen]!)
  }

  const showProfileLink = (expert: Expert) =>
    link.show('profile', expert, {
      request: (conference) => `请点击以下链接完善您在【${conference}】的专家简历、照片与行程信息`,
      missing: '未获取到有效资料链接',
      failed: '获取资料链接失败',
    })

  const copyGuestTaskNotice = useAction(
    (expert: Expert) => {
      const notice = askTaskNotice(page, [expert.id]).then(({ text }) => text)
      return copyText(notice, '学术任务书微信文案已复制', () => {
        toastInfo('该专家暂无学术排期，已为您打开资料码')
        void showProfileLink(expert)
      })
    },
    { lock, failed: '生成任务书失败' },
  )

  const { activityId } = page
  const reminders = [
    {
      what: '《专属学术任务书》',
      label: '发送《专属学术任务书》短信',
      desc: '含专属短链，专家点击即可确认讲题时间与会场',
      send: (id: string) => guestSendTaskNoticeSms({ activityId, guestIds: [id] }, page.at),
    },
    {
      what: '资料收集催填',
      label: '发送资料收集催填短信',
      desc: '提醒专家补充照片、个人简介与单位职称',
      send: (id: string) => guestSendInfoSms([id], page.at),
    },
    {
      what: '往返行程催填',
      label: '发送往返行程催填短信',
      desc: '提醒专家提交航班/高铁截图以安排接送机',
      send: (id: string) => guestSendTripSms([id], page.at),
    },
  ] as const
  const sendGuestReminderSms = useAction(
    async ({ id }: Expert, { send }: (typeof reminders)[number]) => {
      await send(id)
      toastSuccess('短信通知已发送')
    },
    {
      ...message,
      ask(expert, { what }) {
        if (!expert.mobile) throw new Error('该专家未填写手机号')
        const whom = `「${nameOf(expert)}」(${maskMobile(expert.mobile)})`
        return { title: '确认发送短信通知', content: `将向${whom} 发送${what}短信，确认发送？` }
      },
      failed: '发送短信失败',
    },
  )
  async function chooseReminder(expert: Expert) {
    const chosen = await chooseAction({
      title: `催办与通知「${nameOf(expert)}」`,
      subtitle: `接收手机：${expert.mobile ? maskMobile(expert.mobile) : '未填写手机号（仅支持复制微信文案/链接）'}`,
      actions: [
        ...reminders.map(({ label, desc }) => ({ label, desc, icon: 'mail' as const })),
        {
          label: '复制微信《学术任务书》个性文案',
          desc: '免短信费，直接粘贴微信发给专家本人或秘书',
          icon: 'copy',
        },
      ],
    })
    if (chosen === null) return
    const reminder = reminders[chosen]
    await (reminder ? sendGuestReminderSms(expert, reminder) : copyGuestTaskNotice(expert))
  }

  const lookAtInvitation = (expert: Expert) =>
    openAttachment(
      {
        url: expert.invitationUrl,
        name: `${nameOf(expert)}_专属邀请函.pdf`,
        title: `${nameOf(expert)}专属邀请函`,
      },
      page.at,
    )

  // ---------- One or many ----------

  const remove = useExpertDeletion({
    ...{ page, ...write },
    done(experts) {
      selection.pick(false)
      toastSuccess(`已删除 ${experts.length} 位专家`)
    },
  })

  const setCategory = useAction(
    async ({ id: categoryId, name: categoryName }: GuestCategory) => {
      await guestBatchSetCategory({ ids: selection.ids, categoryId, categoryName }, page.at)
      selection.pick(false)
      toastSuccess(`已归类到「${categoryName}」`)
    },
    { ...write, failed: '批量分类失败' },
  )
  async function chooseCategory() {
    const known = categories.value ?? []
    const chosen = await chooseAction({
      title: `批量设置分类（已选 ${selection.ids.length} 位）`,
      subtitle: known.length ? ticked() : '本场会议尚未配置专家分类',
      actions: known.map(({ name }) => ({ label: name })),
    })
    if (chosen !== null) await setCategory(known[chosen]!)
  }

  const copyTaskNotices = useAction(
    () => {
      let covered = 0
      const notice = askTaskNotice(page, selection.ids).then(({ text, count }) => {
        covered = count
        return text
      })
      return copyText(notice, () => `已复制 ${covered} 位任务书文案`, '勾选专家暂无已排期的学术任务')
    },
    { lock, failed: '复制任务书失败' },
  )

  const sendTaskNotices = useAction(
    async () => {
      await guestSendTaskNoticeSms({ activityId: page.activityId, guestIds: selection.ids }, page.at)
      selection.pick(false)
      toastSuccess('批量任务书短信已发送')
    },
    {
      ...message,
      ask: () => ({
        title: '批量发送学术任务书短信',
        content: `即将向已勾选的 ${selection.ids.length} 位专家${ticked()}发送《专属学术任务书》短链短信，确认执行？`,
      }),
      failed: '批量发送失败',
    },
  )

  // ---------- All of them ----------

  const recognizePendingTrips = useAction(
    async () => {
      showHostLoading('AI 解析行程中...')
      const reply = guestTripBatchRecognizePending(page.activityId, page.at)
      const { result = {} } = await reply.finally(hideHostLoading)
      const read = countOf(result.successCount ?? result.recognizedCount)
      toastSuccess(`已完成识别 ${read}/${countOf(result.totalCount, read)} 条行程`)
    },
    {
      ...write,
      ask: () => ({
        title: 'AI 批量识别行程截图',
        content: '将自动扫描本会议专家已上传但尚未解析的机票/高铁截图并补全班次与到达时间，确认启动？',
      }),
      failed: 'AI 行程识别失败',
    },
  )

  return reactive({
    busy: lock,
    ...{ adding, takeArchived, changeGuestAttendance, copyGuestTaskNotice, showProfileLink, link },
    ...{ chooseReminder, lookAtInvitation, remove, recognizePendingTrips },
    ...{ chooseCategory, copyTaskNotices, sendTaskNotices },
  })
}
