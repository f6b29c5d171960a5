/*
 * Moves a run on, cancels it, sends its text messages again, and hands out links for drivers and
 * greeters. Whatever changes a run or sends messages first reads it from the server and stops if
 * its status is no longer the one on show. These actions share one lock and reload the records.
 * Links need neither: one is copied directly, the others are put into a shared state that holds
 * the texts and a function to build the address.
 */
import { reactive, shallowRef, type Ref } from 'vue'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useSiteBase } from '@/components/useSiteBase.ts'
import { cancelShuttleBatch, resendShuttleNotify, updateShuttleBatchStatus } from '@/services/api/shuttle.ts'
import { copyText } from '@/services/clipboard.ts'
import { chooseAction, toastSuccess, toastWarning } from '@/services/feedback.ts'
import { buildShuttleDriverTaskLink, buildShuttleGreeterLink, resolveSiteBase } from '@/services/siteLinks.ts'
import { notifyModes, runState, type NotifyMode, type Run } from './shuttleRecords.ts'
import type { ShuttleRecords } from './useShuttleRecords.ts'

/** A link that is handed on: to a driver, or to those who wait at the exit. */
interface SharedLink {
  title: string
  hint: string
  /**
   * A function rather than a finished link, since the site's address is only put in when the link
   * is needed.
   */
  linkOn: (site: string) => string
  copied: string
}

const nameOf = ({ hubName, driverName }: Run) => `「${hubName} · ${driverName || '司机'}」`

/** What staff do with a run. */
export function useRuns(records: ShuttleRecords, lock: Ref<boolean>) {
  const { page, reload } = records

  /** Drivers report from their own page, and colleagues are at it, too. */
  async function recheck({ id, status }: Run) {
    // Reads this one run from the server, as the row in the list may be old. A run that is gone
    // makes readRun throw, which stops the action as well.
    const now = await records.readRun(id)
    // Object.is takes NaN as equal to NaN; with !== a status that isn't a number would look
    // changed every time.
    if (!Object.is(now.status, status))
      throw new Outdated(`车次状态已变为「${runState(now.status).label}」，请核对后再操作`)
  }

  const advance = useAction(
    async (run: Run) => {
      await recheck(run)
      // The recheck has just shown that run.status still holds, so the step confirmed in the
      // question is the step that is sent. The run must have a next state: nothing here catches a
      // run that is at its end.
      const newStatus = runState(run.status).next!
      await updateShuttleBatchStatus({ batchId: run.id, newStatus, remark: '移动端调度更新' }, page.at)
      toastSuccess(`已推进至「${runState(newStatus).label}」`)
    },
    {
      ask: (run) => ({
        title: '推进车次状态',
        content: `确认将车次${nameOf(run)}状态推进至「${runState(runState(run.status).next!).label}」？`,
      }),
      failed: '推进状态失败',
      cut: 32,
      lock,
      reload,
    },
  )

  const cancel = useAction(
    async (run: Run) => {
      // A run that moved on while the question stood open isn't cancelled on the strength of its
      // old status.
      await recheck(run)
      await cancelShuttleBatch(run.id, page.at)
      toastSuccess('车次已取消')
    },
    {
      ask: ({ hubName, plateNumber, driverName }) => ({
        title: '取消派车批次',
        content: `确认取消车次「${hubName} · ${plateNumber || driverName}」？取消后车内嘉宾将释放回待派车池，车辆将恢复空闲。`,
        confirmText: '取消车次',
        cancelText: '返回',
        tone: 'danger',
      }),
      failed: '取消车次失败',
      cut: 32,
      lock,
      reload,
    },
  )

  const notify = useAction(
    async (run: Run, { label, notifyDriver, notifyGuests }: NotifyMode) => {
      // The messages are about the run as it was shown, so a changed status stops them before
      // anything goes out.
      await recheck(run)
      await resendShuttleNotify({ batchId: run.id, notifyDriver, notifyGuests }, page.at)
      toastSuccess(`已完成：${label}`)
    },
    {
      ask: ({ hubName, driverName }, { label }) => ({
        title: `确认补发短信（${label}）`,
        content: `将针对车次「${hubName} · 司机 ${driverName || '-'}」执行「${label}」，确认立即发送？`,
      }),
      failed: '补发短信失败',
      cut: 32,
      lock,
      reload,
      unsure: '上次补发结果未确认，短信可能已经发出。',
    },
  )
  async function resend(run: Run) {
    const chosen = await chooseAction({ title: '补发短信', actions: notifyModes })
    // The answer is an index or null. The first mode has index 0, so the test is against null and
    // not for a truthy value.
    const mode = chosen === null ? undefined : notifyModes[chosen]
    if (mode) await notify(run, mode)
  }

  // ---------- Links ----------

  const site = useSiteBase(() => page.ready && page.at)
  const shared = shallowRef<SharedLink>()

  /** Answers whether there is one. */
  function hasToken({ token }: Run) {
    // Warns by itself, so callers only have to stop.
    if (!token) toastWarning('该车次尚未生成有效司机任务 Token')
    return token !== ''
  }

  const link = useAction(
    async (run: Run) => {
      if (!hasToken(run)) return false
      // Not awaited here: copyText is called at once and gets the promise of the link.
      const made = resolveSiteBase(page.at).then((base) => buildShuttleDriverTaskLink(base, run.token))
      await copyText(made, '已复制司机免登任务链接，可直接微信转发')
    },
    { failed: '生成司机链接失败', cut: 32 },
  )

  function code(run: Run) {
    if (!hasToken(run)) return
    // Setting this is all that happens here; the link is built later by linkOn, with the token of
    // the run that was passed in.
    shared.value = {
      title: `司机免登任务码 · ${run.plateNumber || run.driverName}`,
      hint: `车次 ${run.batchSn}（${run.hubName}）：司机扫码或打开链接即可查看乘客名单并一键打卡接送进度。`,
      linkOn: (base) => buildShuttleDriverTaskLink(base, run.token),
      copied: '司机任务链接已复制',
    }
  }

  function shareGreeter() {
    shared.value = {
      title: '现场接机员协同台 · 链接与二维码',
      hint: '现场接机专员微信扫码或打开链接即可免登进入接机协同台，实时查看各航班/车次到达与举牌接人进度。',
      // The greeter's link belongs to the conference and not to a run, so it needs no token.
      linkOn: (base) => buildShuttleGreeterLink(base, page.activityId),
      copied: '已复制现场接机员协同台链接',
    }
  }

  return reactive({ link, code, resend, cancel, advance, site, shared, shareGreeter })
}
