/*
 * Holds the state of the audit log page: two paged lists, one of operations by people and one of
 * calls on the server, with their filters and the opened records. The mode decides which of them
 * is the current list, and pulling down or reaching the bottom acts on that one alone. Operations
 * load when the page starts, calls not before their tab is first opened. Both ask for the same
 * tenant, and a change of tenant clears the opened records and loads anew.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { listBizOperationLogPage, listSysLogs } from '@/services/api/logs.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { toOperation, type BizOperationLog } from './operations.ts'
import { toSystemCall, type SysLogRecord } from './systemCalls.ts'

/**
 * Serves as the initial state and as what widen resets to, so a filter added here is covered by
 * both.
 */
const narrower = { operatorName: '', startDate: '', endDate: '' }

/** Who did what, in one conference or in all of the account; administrators also see what the server did. */
function createAuditLog() {
  const auth = useAuthStore()
  const page = usePage({
    currentConference: false,
    // These have to be functions: operations and list are declared further down and don't exist
    // yet when usePage is called.
    start: () => operations.reload(),
    pull: () => list.value.reload(),
    reachBottom: () => list.value.more(),
  })
  // Within a conference its own tenant counts; otherwise the account's active one, or ALL when
  // none is chosen.
  const tenant = computed(() => (page.activityId ? page.at : auth.activeAppid || 'ALL'))

  // ---------- What people did ----------

  const filter = reactive({ bizType: '', operatorType: '', key: '', ...narrower })
  const operations = usePagedList({
    question: () => ({ at: tenant.value, activityId: page.activityId, filter: { ...filter } }),
    load: async (part, { at, activityId, filter: { startDate, endDate, ...query } }) => {
      // Days are widened to full bounds, so that the last day is included to its final second. An
      // empty day stays empty and sets no limit. Each bound is sent under two names, as date and
      // as time.
      const from = startDate && `${startDate} 00:00:00`
      const to = endDate && `${endDate} 23:59:59`
      const days = { startDate: from, startTime: from, endDate: to, endTime: to }
      const { page: found } = await listBizOperationLogPage({ activityId, ...query, ...days, ...part }, at)
      return { ...found, list: found?.list?.map(toOperation) }
    },
    key: ({ id }: BizOperationLog) => id,
  })
  const opened = shallowRef<BizOperationLog>()

  // Only these two choices reload at once. Names, days and the search word wait for a call to
  // reload, so that typing doesn't send a request per letter.
  watch([() => filter.bizType, () => filter.operatorType], () => operations.reload())

  /** The other day follows, so that the first is never after the last. */
  function setDay(name: 'startDate' | 'endDate', day: string) {
    filter[name] = day
    const { startDate, endDate } = filter
    // Comparing as text works as long as days are written year first with leading zeros. A start
    // set after the end moves the end to the same day, and the other way round.
    if (startDate && endDate && startDate > endDate) filter.startDate = filter.endDate = day
  }
  function widen() {
    // Leaves the type filters and the search word alone. Since none of the cleared fields is
    // watched, the reload has to be called here.
    Object.assign(filter, narrower)
    return operations.reload()
  }

  watch(
    () => auth.tenantVersion,
    () => {
      // The log of one conference doesn't depend on the account's active tenant, and before the
      // page is ready its start does the loading.
      if (page.activityId || !page.ready) return
      opened.value = openedCall.value = undefined
      void operations.reload()
      // Calls that were never loaded are left to the watcher of mode.
      if (calls.loadedAt) void calls.reload()
    },
  )

  // ---------- What the server did ----------

  const isAdmin = computed(() => auth.isSuperAdmin || auth.isSystemAdmin)
  const mode = ref<'biz' | 'sys'>('biz')
  const account = ref('')
  const calls = usePagedList({
    question: () => ({ at: tenant.value, key: account.value }),
    load: async (part, { at, key }) => {
      const { page: found } = await listSysLogs({ key, ...part }, at)
      return { ...found, list: found?.list?.map(toSystemCall) }
    },
    key: ({ id }: SysLogRecord) => id,
  })
  const openedCall = shallowRef<SysLogRecord>()

  watch(mode, () => mode.value === 'sys' && !calls.loadedAt && calls.reload())

  const list = computed(() => (mode.value === 'sys' ? calls : operations))

  return reactive({
    page,
    mode,
    isAdmin,
    list,
    filter,
    operations,
    opened,
    setDay,
    widen,
    /** How many of the filters that fold away are in use */
    narrowed: computed(() => [filter.operatorName, filter.startDate, filter.endDate].filter(Boolean).length),
    /** What shows was asked for by a filter or a word */
    isNarrowed: computed(() => Object.values(operations.question?.filter ?? {}).some(Boolean)),
    account,
    calls,
    openedCall,
  })
}

export const { start: startAuditLog, use: useAuditLog } = sharedByPage(createAuditLog)
