/*
 * Loads the lists behind the form's pickers and turns their rows into options. Groups, types and
 * skins depend on the account and load again when it changes. Provinces, cities and accounts have
 * no watcher here and are asked for through the returned load functions. The getters passed in are
 * read at each load, so the lists follow the form without holding a copy of its values.
 */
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
import type { ActivityForm } from './activityForm.ts'
import { toActivityGroup } from './activityGroup.ts'

const toOption = (row: Row) => ({ value: cleanFormId(row.id), label: textOf(row.name) })

type Region = Pick<ActivityForm, 'provinceId' | 'provinceName' | 'cityId' | 'cityName'>

interface Options {
  /** Whose lists are offered; empty: no account is chosen */
  appid: () => string
  provinceId: () => string
}

/** What the form offers to choose from. */
export function useDictionaries({ appid, provinceId }: Options) {
  const auth = useAuthStore()
  // Without an account the list is empty and no request goes out. A reply without rows counts as
  // empty too.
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
      } = textsOf(row, 'templateCode', 'name', 'categoryName', 'biref')
      return { value, label: `${value} · ${name}`, desc: categoryName || biref }
    },
  )
  // The three lists load side by side and aren't waited for, so one that fails or is slow doesn't
  // hold back the others.
  watch(appid, () => [groups, types, skins].forEach((list) => void list.reload({ quiet: true })), {
    immediate: true,
  })

  // What is loaded here is only half of the offer: it is merged below with the accounts that the
  // store already has.
  const accounts = useLoad(async () => (await listAllWxAccounts()).list ?? [])
  const provinces = useLoad(async () => ((await listProvinces()).list ?? []).map(toOption))
  const cities = useLoad(
    async (id: string) => (id ? ((await listRegionChildren(id)).list ?? []).map(toOption) : []),
    provinceId,
  )
  // Gives "" while the list isn't loaded or when it lacks the id, so the region shows no name
  // rather than a wrong one.
  const labelIn = (list: { value?: { value: string; label: string }[] }, id: string) =>
    list.value?.find(({ value }) => value === id)?.label ?? ''

  return reactive({
    groups,
    types,
    skins,
    provinces,
    cities,
    /** A record may have its region's ids alone: then the lists name it, once they are loaded. */
    regionOf: ({ provinceId, provinceName, cityId, cityName }: Region) => ({
      province: provinceName || labelIn(provinces, provinceId),
      city: cityName || labelIn(cities, cityId),
    }),
    // Without a province the cities come back empty without a request, so both can be asked for
    // together.
    loadRegions: () => Promise.all([provinces, cities].map((list) => list.reload({ quiet: true }))),
    loadAccounts: () => void accounts.reload({ quiet: true }),
    accounts: computed(() => mergeAccounts(auth.accounts, accounts.value ?? [])),
  })
}

export type Dictionaries = ReturnType<typeof useDictionaries>
