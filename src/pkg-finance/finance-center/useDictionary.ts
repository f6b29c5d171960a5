/*
 * Loads banks, subjects, counterparties and scoring templates, and searches the chosen tab by one
 * shared key. The first three differ in their rows, so small converters bring them into one Entry
 * shape that can be listed and searched alike. Templates keep their own shape and have a filtered
 * list of their own. The search runs over what has loaded and asks the server nothing.
 */
import { computed, reactive, ref } from 'vue'
import { useLoad } from '@/components/useLoad.ts'
import { listPriceBanks, listPriceConfigs } from '@/services/api/settlement.ts'
import { listTransformUnits } from '@/services/api/transfers.ts'
import { formatDateTime } from '@/services/format/date.ts'
import { normalizeId } from '@/services/format/id.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { rowsOf, textsOf, type Row } from '@/services/format/record.ts'
import type { Account } from './useFinanceCenter.ts'
import { useTemplates } from './useTemplates.ts'

/**
 * The first three are also the keys of `lists`; 'template' isn't, so it has to be handled apart
 * wherever `lists` is picked from by tab.
 */
export type DictTab = 'bank' | 'config' | 'unit' | 'template'

/** What a dictionary says of one thing; `copied` is said once `copy` was taken. */
interface Entry {
  id: string
  name: string
  /**
   * Lines to show. One that lacks its value is an empty string and still takes its place in the
   * array.
   */
  facts: string[]
  /** What it's found by */
  words: string[]
  /**
   * Banks give their account number and counterparties their name; subjects have nothing to copy.
   */
  copy?: string
  copied?: string
  /**
   * Set for subjects alone; where it's absent, 0 is used for sorting.
   */
  order?: number
}

function toBank(row: Row): Entry {
  const { name, account, address } = textsOf(row, 'name', 'account', 'address')
  return {
    id: normalizeId(row.id),
    name: name || '未命名账户',
    copy: account,
    copied: '银行卡号已复制',
    facts: [account && `账号：${account}`, address && `开户行：${address}`],
    words: [name, account, address],
  }
}
/**
 * Found by name or id. A subject with id 7 and order 3 shows "ID #7" and "排序 3".
 */
function toConfig(row: Row): Entry {
  const [id, order] = [normalizeId(row.id), toNumberOr(row.paixu, 0)]
  const name = textsOf(row, 'name').name || '未命名科目'
  return { id, order, name, facts: [`ID #${id}`, `排序 ${order}`], words: [name, id] }
}
/**
 * `copy` and `words` take the name as it came, so the placeholder for a missing name is neither
 * copied nor found by searching.
 */
function toUnit(row: Row): Entry {
  const { name, createOn } = textsOf(row, 'name', 'createOn')
  const id = normalizeId(row.id)
  return {
    id,
    name: name || '未命名单位',
    copy: name,
    copied: '单位名称已复制',
    words: [name, id],
    facts: [createOn && `建档：${formatDateTime(createOn)}`],
  }
}

/** An account's banks, subjects and counterparties to look up, and the templates that conferences are scored by. */
export function useDictionary(account: Account, opened: boolean) {
  const entriesOf = (ask: (at: string) => Promise<{ result?: Row[] }>, toEntry: (row: Row) => Entry) =>
    useLoad(
      async (at) => {
        const entries = rowsOf((await ask(at)).result).map(toEntry)
        // The sort is stable, so banks and counterparties, which all count as 0, stay in the
        // server's order.
        return entries.sort((a, b) => (a.order ?? 0) - (b.order ?? 0))
      },
      () => account.at,
    )
  const lists = {
    bank: entriesOf(listPriceBanks, toBank),
    config: entriesOf(listPriceConfigs, toConfig),
    unit: entriesOf(listTransformUnits, toUnit),
  }
  const templates = useTemplates()

  const tab = ref<DictTab>('bank')
  const key = ref('')
  // Ignores case, and an empty key finds everything. The texts are joined by spaces, so a key may
  // run across two of them: "c 1" finds "ABC" next to "12".
  const has = (...texts: string[]) => texts.join(' ').toLowerCase().includes(key.value.toLowerCase())

  // `opened` is just the starting value here: the ref is the dictionary's own and doesn't follow
  // the argument.
  return reactive({
    opened: ref(opened),
    tab,
    key,
    lists,
    templates,
    entries: computed(() =>
      tab.value === 'template' ? [] : (lists[tab.value].value ?? []).filter(({ words }) => has(...words)),
    ),
    shownTemplates: computed(() =>
      (templates.list.value ?? []).filter(({ itemName, criteriaList }) =>
        has(itemName, ...criteriaList.map(({ criteriaName }) => criteriaName)),
      ),
    ),
    // Covers the four lists whichever tab is chosen, since they stay loaded side by side.
    reload: () =>
      Promise.all([...Object.values(lists), templates.list].map((list) => list.reload({ quiet: true }))),
  })
}
