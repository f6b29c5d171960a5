import { computed, reactive, ref, shallowRef } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { inLine, once } from '@/services/api/options.ts'
import { listActivityRoleModules } from '@/services/api/staff.ts'
import { normalizeId } from '@/services/format/id.ts'
import { rowsOf, textOf } from '@/services/format/record.ts'
import { optionsOf } from '@/services/request.ts'
import { cautionPermCodes, moduleCatalog, type ModuleCatalogEntry } from '@/stores/access/rights.ts'
import { mergeModuleCatalog } from '@/stores/access/mergeCatalog.ts'
import type { GrantMenuItem } from '@/stores/access/staffGrants.ts'
import { recommendedPerms } from './grantChoices.ts'

const ofConference = (modules: readonly ModuleCatalogEntry[]) =>
  modules.filter(({ tenantOnly, perms }) => !tenantOnly && perms.length)

/** Loaded when a form first needs it. Until then, and without a reply, the built-in catalogue serves. */
export function useGrantTree(page: PageState) {
  const modules = shallowRef(ofConference(moduleCatalog))
  const menus = shallowRef<GrantMenuItem[]>([])
  const loading = ref(false)
  const loaded = ref(false)
  let running: Promise<void> | undefined

  async function read() {
    const patience = optionsOf(page.at, once, inLine)
    const { list = [], catalog } = await listActivityRoleModules(page.activityId, patience)
    menus.value = list
      .flatMap(({ children }) => rowsOf(children))
      .map((row) => ({ menuId: normalizeId(row.menuId), name: textOf(row.name), perms: textOf(row.perms) }))
      .filter(({ menuId, name }) => menuId && name)
    modules.value = ofConference(mergeModuleCatalog(catalog))
    loaded.value = true
  }

  /** Whoever asks while it loads waits for the same reply. It never rejects: `loaded` tells. */
  function load() {
    if (loaded.value) return undefined
    loading.value = true
    running ??= read()
      .catch(() => {})
      .finally(() => {
        running = undefined
        loading.value = false
      })
    return running
  }

  /** A form without grants begins with what its role needs. */
  async function suggest(form: { roleId: number; permCodes: string[] }) {
    await load()
    if (!form.permCodes.length) form.permCodes = recommendedPerms(form.roleId, modules.value)
  }

  /** Somebody may hold permissions that this conference no longer offers */
  const caution = computed(() => {
    const marked = modules.value.flatMap(({ perms }) => perms.filter(({ sensitive }) => sensitive))
    return [...cautionPermCodes, ...marked.map(({ code }) => code)]
  })

  return reactive({
    modules,
    menus,
    loading,
    loaded,
    load,
    suggest,
    /** Whether any of these permissions reaches money or sensitive data */
    hasSensitive: (codes: readonly string[]) => codes.some((code) => caution.value.includes(code)),
  })
}

export type Grants = ReturnType<typeof useGrantTree>
