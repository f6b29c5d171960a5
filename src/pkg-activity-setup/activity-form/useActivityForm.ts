import { computed, reactive, ref, shallowRef } from 'vue'
import { usePageGuard } from '@/components/page/pageContext.ts'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { readActivityConfig } from '@/services/activityConfig.ts'
import { markActivityListDirty } from '@/services/activityList.ts'
import { updateActivityAccessStatus } from '@/services/api/activities.ts'
import { toastSuccess, toastWarning, type HostModalOptions } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { textOf, type Row } from '@/services/format/record.ts'
import { isUnconfirmed } from '@/services/request.ts'
import { normalizeAppid } from '@/services/session.ts'
import { platformAccessSpecs } from '@/stores/access/specs.ts'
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
import { useActivitySave } from './useActivitySave.ts'
import { useCopySource } from './useCopySource.ts'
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
  const page = usePage({
    scope: 'either',
    start: begin,
    access: (decision) =>
      decision.allowed && mode.value === 'copy' && !mayCopy.value ? toCreate.value : decision,
  })
  const { query } = page

  const asked = modes.find((one) => one === textOf(query.mode).toLowerCase())
  const mode = ref<Mode>(asked ?? (query.activityId || query.sourceActivityId ? 'edit' : 'create'))
  const style = ref<'quick' | 'standard'>(
    textOf(query.tab).toLowerCase() === 'standard' ? 'standard' : 'quick',
  )
  const toCreate = computed(() => auth.getAccessState(platformAccessSpecs.newActivity))
  /** Whoever leads a conference may copy it, too; and everybody where its rights don't decide */
  const mayCopy = computed(
    () =>
      toCreate.value.allowed ||
      auth.activityIsAdmin ||
      auth.activityIsController ||
      (auth.currentActivityId !== '' && !auth.isActivityEnforced),
  )

  const opened = page.activityId
  /** The conference to edit: the one that the page was opened for, else the one in use */
  const target = computed(() => opened || auth.currentActivityId)

  // ---------- The forms ----------

  /** While one is sent, nothing on the page can be changed */
  const lock = ref(false)
  usePageGuard(() => !lock.value)
  const saving = useActivitySave()

  const create = useRecordForm({
    name: '新会议',
    failed: '创建会议失败，请重试',
    stays: true,
    lock,
    toForm: () => makeActivityForm(),
    wrong(form: ActivityForm): string {
      if (tenant.value.error) return tenant.value.error
      if (site.templates.state === 'loading') return '九宫格内容模板加载中，请稍候'
      return style.value === 'standard' ? validateActivityForm(form) : validateQuickCreate(form)
    },
    async ask(): Promise<HostModalOptions | undefined> {
      const lacks = await site.lacking()
      // Another of the same code is refused anyway
      const again =
        style.value === 'quick' ? saving.askAgain(tenant.value.appid, create.value!.name) : undefined
      if (!lacks) return again
      const content = [again?.content, lacks].filter(Boolean).join('\n')
      return { title: '创建会议', confirmText: '仍然创建', ...again, content }
    },
    save: (form): Promise<void> =>
      saving.create({ ...form, appid: tenant.value.appid }, style.value === 'quick'),
  })

  /** Why the conference couldn't be read */
  const refusal = shallowRef<unknown>()
  const edit = useRecordForm({
    name: '会议资料',
    stays: true,
    lock,
    async load(id: string): Promise<Sent> {
      const [record, settings] = await Promise.all([
        saving.read(id, page.at).catch((error: unknown) => {
          refusal.value = error
          throw error
        }),
        readActivityConfig(id, page.at).catch(() => edit.sent?.settings),
      ])
      return { record, settings }
    },
    toForm: (sent?: Sent) => activityToForm(sent?.record, sent?.settings),
    wrong: (form, sent) => validateActivityForm(form, sent?.record),
    async save(form, sent, touched): Promise<void> {
      if (await saving.change(sent!.record, form, touched, account.value)) return
      // Only what is saved counts as such: these stay as typed, for another press
      const kept = activityToForm({}, sent!.settings)
      for (const name of contactFields) form[name] = kept[name]
    },
    together: [['provinceId', 'provinceName', 'cityId', 'cityName']],
  })

  const copying = useCopySource({ page, saving, lock, sourceId: normalizeId(query.sourceActivityId) })

  const idIn = (one: Mode) => ({ create: '', edit: target.value, copy: copying.id || target.value })[one]
  page.activityId = idIn(mode.value)

  const forms = { create, edit, copy: copying.form }
  /** The conference that is written, new or not */
  const shown = () => (mode.value === 'edit' ? edit : create)

  // ---------- The account ----------

  const tenantFor = (selectedAppid?: string) =>
    resolveFormTenant({
      selectedAppid,
      activeAppid: auth.activeAppid,
      userAppid: auth.user?.appid,
      mayChoose: auth.isSuperAdmin || auth.canSwitchAccount,
    })
  const tenant = computed(() => tenantFor(create.value?.appid))
  const accountIn = {
    create: () => tenant.value.appid,
    edit: () => normalizeAppid(edit.sent?.record.appid) || page.at,
    copy: copying.account,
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
    if (mode.value === 'copy' && !copying.form.opened) void copying.open({ id, name: page.name })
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
    if (uploading.value) return toastWarning('图片上传中，请稍候')
    const dropped = mode.value === 'create' ? create : to === 'create' ? edit : undefined
    if (dropped?.opened && !(await dropped.leave())) return
    mode.value = to
    page.activityId = idIn(to)
    await page.enter()
    if (page.ready) begin()
  }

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
    { failed: '微官网访问切换失败', recheck: edit.reload, refused: edit.reload },
  )

  // ---------- Sheets ----------

  const picking = ref<'account' | 'region' | 'groups' | 'source'>()
  function pick(what: typeof picking.value) {
    picking.value = what
    if (what === 'source') void copying.sources.reload({ quiet: true })
    if (what === 'region') void (lists.provinces.value ?? lists.provinces.reload())
  }

  /** What is missing first is offered at once. */
  function submit() {
    if (mode.value === 'create' && tenant.value.error && !tenant.value.locked) pick('account')
    if (mode.value === 'copy' && !copying.form.value?.id) pick('source')
    return forms[mode.value].submit()
  }

  /** By the field that a picture is on its way to */
  const uploads = reactive<Record<string, boolean>>({})
  const uploading = computed(() => Object.values(uploads).some(Boolean))

  return reactive({
    page,
    mode,
    style,
    switchFormMode,
    switchStyle,
    busy: lock,
    create,
    edit,
    refusal,
    copying,
    shown: computed(() => forms[mode.value]),
    saving,
    tenant,
    account,
    accountName,
    chooseAccount,
    toggleAccess,
    lists,
    site,
    help,
    picking,
    pick,
    submit,
    uploads,
    uploading,
    /** What the user may do here, and has a conference for */
    opens: computed(() => ({
      create: toCreate.value.allowed,
      edit: target.value !== '',
      copy: mayCopy.value,
    })),
  })
}

export const { start: startActivityForm, use: useActivityForm } = sharedByPage(createActivityForm)
