import { computed, reactive, ref } from 'vue'
import { usePageGuard } from '@/components/page/pageContext.ts'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useLatest } from '@/components/useLatest.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { readActivityConfig } from '@/services/activityConfig.ts'
import { markActivityListDirty } from '@/services/activityList.ts'
import { updateActivityAccessStatus } from '@/services/api/activities.ts'
import { quietly } from '@/services/api/options.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { textOf, textsOf, type Row } from '@/services/format/record.ts'
import { isUnconfirmed } from '@/services/request.ts'
import { normalizeAppid } from '@/services/session.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { resolveFormTenant } from './account.ts'
import {
  activityToForm,
  contactFields,
  makeActivityForm,
  validateActivityForm,
  validateQuickCreate,
  type ActivityForm,
} from './activityForm.ts'
import { makeActivityCopyForm, validateCopyForm, type ActivityCopyForm } from './copyForm.ts'
import { readActivities } from './newActivity.ts'
import { useActivitySave } from './useActivitySave.ts'
import { useDictionaries } from './useDictionaries.ts'
import { useFieldHelp } from './useFieldHelp.ts'
import { useSiteBuild } from './useSiteBuild.ts'

const modes = ['create', 'edit', 'copy'] as const
export type Mode = (typeof modes)[number]

/** A conference, and its settings where they could be read */
interface Sent {
  record: Row
  settings?: Row
}

/** Creates a conference, changes one, or copies one. Each of the three has a form of its own. */
function createActivityForm() {
  const auth = useAuthStore()
  const page = usePage({ start: begin })
  const { query } = page

  const asked = modes.find((one) => one === textOf(query.mode).toLowerCase())
  const mode = ref<Mode>(asked ?? (query.activityId || query.sourceActivityId ? 'edit' : 'create'))
  const style = ref<'quick' | 'standard'>(
    textOf(query.tab).toLowerCase() === 'standard' ? 'standard' : 'quick',
  )
  const opened = page.activityId
  /** The conference to edit: the one that the page was opened for, else the one in use */
  const target = computed(() => opened || auth.currentActivityId)
  const source = ref(normalizeId(query.sourceActivityId))

  const idIn = (one: Mode) => ({ create: '', edit: target.value, copy: source.value || target.value })[one]
  page.activityId = idIn(mode.value)

  // ---------- The forms ----------

  /** While one is sent, nothing on the page can be changed */
  const lock = ref(false)
  usePageGuard(() => !lock.value)
  const saving = useActivitySave()

  const create = useRecordForm({
    ...{ name: '新会议', failed: '创建会议失败，请重试', stays: true, lock },
    toForm: () => makeActivityForm(),
    wrong: (form: ActivityForm): string =>
      tenant.value.error ||
      (style.value === 'quick' ? validateQuickCreate(form) : validateActivityForm(form)),
    save: (form): Promise<void> =>
      saving.create({ ...form, appid: tenant.value.appid }, style.value === 'quick'),
  })

  const edit = useRecordForm({
    ...{ name: '会议资料', stays: true, lock },
    async load(id: string): Promise<Sent> {
      const [record, settings] = await Promise.all([
        saving.read(id, page.at),
        readActivityConfig(id, quietly(page.at)).catch(() => edit.sent?.settings),
      ])
      return { record, settings }
    },
    toForm: (sent?: Sent) => activityToForm(sent?.record, sent?.settings),
    wrong: (form, sent) => validateActivityForm(form, sent?.record),
    async save(form, sent, touched): Promise<void> {
      if (await saving.change(sent!.record, form, touched, account.value)) return
      // They stay as typed, for another press
      const kept = activityToForm({}, sent!.settings)
      for (const name of contactFields) form[name] = kept[name]
    },
    together: [['provinceId', 'provinceName', 'cityId', 'cityName']],
  })

  const copy = useRecordForm({
    ...{ name: '复制设置', failed: '复制会议失败，请重试', stays: true, lock },
    toForm: () => makeActivityCopyForm(),
    wrong: (form: ActivityCopyForm) => validateCopyForm(form),
    save: (form): Promise<void> => saving.copy(form, account.value),
  })

  const forms = { create, edit, copy }
  /** The conference that is written, new or not */
  const shown = () => (mode.value === 'edit' ? edit : create)

  // ---------- The account ----------

  const tenantFor = (selectedAppid?: string) =>
    resolveFormTenant({
      ...{ selectedAppid, activeAppid: auth.activeAppid, userAppid: auth.user?.appid },
      mayChoose: auth.isSuperAdmin || auth.canSwitchAccount,
    })
  const tenant = computed(() => tenantFor(create.value?.appid))
  const accountIn = {
    create: () => tenant.value.appid,
    edit: () => normalizeAppid(edit.sent?.record.appid) || page.at,
    copy: () => copy.value?.sourceAppid || page.at,
  }
  /** Whose lists, uploads and calls these are */
  const account = computed(() => accountIn[mode.value]())

  const lists = useDictionaries({
    appid: () => (page.ready && mode.value !== 'copy' ? account.value : ''),
    provinceId: () => shown().value?.provinceId ?? '',
  })
  const site = useSiteBuild(create, () => (page.ready && mode.value === 'create' ? account.value : ''))
  const help = useFieldHelp(shown, () => account.value)

  const accountName = (appid: string) => lists.accounts.find((one) => one.appid === appid)?.name ?? appid

  function chooseAccount(appid: string) {
    const form = create.value!
    if (appid !== form.appid) Object.assign(form, { appid, groupId: '', configActivityTypeId: '' })
  }

  // ---------- From one mode to another ----------

  /** Also once rights are given that were missing. What is open already stays as it is. */
  function begin() {
    lists.loadAccounts()
    const id = idIn(mode.value)
    if (mode.value === 'create' && !create.opened) openNew()
    if (mode.value === 'edit' && id && !(edit.opened && edit.id === id)) edit.open(id)
    if (mode.value === 'copy' && !copy.opened) void openCopy({ id, name: nameInUse(id) })
  }

  function openNew() {
    saving.forgetNew()
    create.open('', makeActivityForm(tenantFor(edit.sent && accountIn.edit()).appid))
    codeWhenStandard()
  }

  function codeWhenStandard() {
    if (style.value === 'standard' && !create.value?.code) void help.fillActivityCode({ quiet: true })
  }
  function switchStyle(to: typeof style.value) {
    style.value = to
    codeWhenStandard()
  }

  /** A new conference begins afresh each time; edit and copy keep what was typed. */
  async function switchFormMode(to: Mode) {
    if (to === mode.value || lock.value) return
    const dropped = mode.value === 'create' ? create : to === 'create' ? edit : undefined
    if (dropped?.opened && !(await dropped.leave())) return
    mode.value = to
    page.activityId = idIn(to)
    await page.enter()
    if (page.ready) begin()
  }

  // ---------- Copies ----------

  const latest = useLatest()
  const nameInUse = (id: string) => (id === auth.currentActivityId ? auth.currentActivityName : '')

  /** `entry` is what is known of it: enough for a copy, where the conference itself can't be read. */
  async function openCopy(entry: Row) {
    const id = normalizeId(entry.id)
    source.value = id
    saving.forgetCopy()
    copy.close()
    const appid = normalizeAppid(entry.appid) || page.at
    const outcome = await latest.run(async () => (id ? saving.read(id, appid) : undefined))
    if (!outcome) return
    const record = 'value' in outcome ? outcome.value : undefined
    copy.open('', makeActivityCopyForm({ ...entry, appid, ...record }))
  }

  /** To the last page: people copy last year's */
  const sources = useLoad(
    async (appid: string) =>
      (await readActivities(appid)).map((record) => {
        const { id, name, code } = textsOf(record, 'id', 'name', 'code')
        return { value: id, label: name || `会议 #${id}`, desc: code ? `编号 ${code}` : `ID ${id}`, record }
      }),
    () => account.value,
  )

  const chooseSource = (id: string) => openCopy(sources.value!.find(({ value }) => value === id)!.record)

  // ---------- Open or closed ----------

  const toggleAccess = useAction(
    async (accessStatus: number) => {
      const before = edit.value!.accessStatus
      edit.fill({ accessStatus })
      await updateActivityAccessStatus(edit.id, accessStatus, account.value).catch((error: unknown) => {
        if (!isUnconfirmed(error)) edit.fill({ accessStatus: before })
        throw error
      })
      markActivityListDirty()
      toastSuccess(accessStatus ? '微官网已开放访问' : '微官网已关闭访问')
    },
    { failed: '微官网访问切换失败', recheck: () => edit.reload({ quiet: true }) },
  )

  // ---------- Sheets ----------

  const picking = ref<'account' | 'region' | 'groups' | 'source'>()
  function pick(what: typeof picking.value) {
    picking.value = what
    if (what === 'source') void sources.reload({ quiet: true })
    if (what === 'region') void (lists.provinces.value ?? lists.provinces.reload())
  }

  /** What is missing first is offered at once. */
  function submit() {
    if (mode.value === 'create' && tenant.value.error && !tenant.value.locked) pick('account')
    if (mode.value === 'copy' && !copy.value?.id) pick('source')
    return forms[mode.value].submit()
  }

  /** By the field that a picture is on its way to */
  const uploads = reactive<Record<string, boolean>>({})

  return reactive({
    ...{ page, mode, style, switchFormMode, switchStyle, busy: lock },
    ...{ create, edit, copy, shown: computed(() => forms[mode.value]), saving },
    ...{ tenant, account, accountName, chooseAccount, chooseSource, toggleAccess },
    ...{ lists, site, help, sources, picking, pick, submit, uploads },
    uploading: computed(() => Object.values(uploads).some(Boolean)),
    /** There is a conference to edit */
    canEdit: computed(() => target.value !== ''),
  })
}

export const { start: startActivityForm, use: useActivityForm } = sharedByPage(createActivityForm)
