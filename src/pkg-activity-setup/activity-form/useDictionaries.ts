import { computed, reactive, watch } from 'vue'
import { useLoad } from '@/components/useLoad.ts'
import { findActivityTypesByAppid } from '@/services/api/activities.ts'
import { selectActivityGroups } from '@/services/api/activityGroups.ts'
import { findAllSysTemplates } from '@/services/api/microsite.ts'
import { listProvinces, listRegionChildren } from '@/services/api/regions.ts'
import { listAllWxAccounts } from '@/services/api/tenants.ts'
import { cleanFormId } from '@/services/format/id.ts'
import { textOf, textsOf, type Row } from '@/services/format/record.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { mergeAccounts } from './account.ts'
import { toActivityGroup } from './activityGroup.ts'

const toOption = (row: Row) => ({ value: cleanFormId(row.id), label: textOf(row.name) })

interface Options {
  /** Whose lists are offered; empty: no account is chosen */
  appid: () => string
  provinceId: () => string
}

/** What the form offers to choose from. */
export function useDictionaries({ appid, provinceId }: Options) {
  const auth = useAuthStore()
  const ofAccount = <Entry>(read: (at: string) => Promise<Row[] | undefined>, toEntry: (row: Row) => Entry) =>
    useLoad(async (at: string) => (at ? ((await read(at)) ?? []).map(toEntry) : []), appid)

  const groups = ofAccount(async (at) => (await selectActivityGroups(at)).list, toActivityGroup)
  const types = ofAccount(async (at) => (await findActivityTypesByAppid(at)).result, toOption)
  const skins = ofAccount(
    async (at) => (await findAllSysTemplates({ primaryTheme: true, appid: at }, at)).result,
    (row) => {
      const {
        templateCode: value,
        name,
        categoryName,
        biref,
      } = textsOf(row, ...(['templateCode', 'name', 'categoryName', 'biref'] as const))
      return { value, label: `${value} · ${name}`, desc: categoryName || biref }
    },
  )
  watch(appid, () => [groups, types, skins].forEach((list) => void list.reload({ quiet: true })), {
    immediate: true,
  })

  const accounts = useLoad(async () => (await listAllWxAccounts()).list ?? [])
  const provinces = useLoad(async () => ((await listProvinces()).list ?? []).map(toOption))
  const cities = useLoad(
    async (id: string) => (id ? ((await listRegionChildren(id)).list ?? []).map(toOption) : []),
    provinceId,
  )

  return reactive({
    ...{ groups, types, skins, provinces, cities },
    loadAccounts: () => void accounts.reload({ quiet: true }),
    accounts: computed(() => mergeAccounts(auth.accounts, accounts.value ?? [])),
  })
}

export type Dictionaries = ReturnType<typeof useDictionaries>
