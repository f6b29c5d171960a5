/*
 * Runs the products side of the shop: the paged list, its categories, and the form and actions for
 * a single product. The server searches by key, while the category is picked here from the loaded
 * rows. Shelving and removal share a lock, which goes out as `busy`. Form and actions load the
 * list again through `list.reload`, and `show` changes one card in place before that. Several
 * callbacks use constants declared further down, so they mustn't run while this function is still
 * setting up.
 */
import { computed, reactive, ref, watch } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  deleteMallCategories,
  deleteMallProducts,
  getMallProduct,
  listMallCategories,
  listMallProducts,
  saveMallCategory,
  saveMallProduct,
  updateMallProductStatus,
} from '@/services/api/mall.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { rowsOf, type Row } from '@/services/format/record.ts'
import { forceHttpsOss } from '@/services/images.ts'
import {
  keyOfSku,
  newProductForm,
  productBody,
  productFault,
  skuClash,
  toProductForm,
  type ProductRecord,
} from './productForm.ts'
import { toMallCategory, toMallProduct, type MallProduct } from './products.ts'
import { useEntries } from './useEntries.ts'

/** What the account's shop sells: found, sorted, written, and put on sale. */
export function useGoods(at: string, filter: { key: string }) {
  // `part` is spread last, so page and limit can't be replaced by the question. The list is
  // undefined if the reply holds no page.
  async function loadPage(part: { page: number; limit: number }, question: { key?: string } = {}) {
    const { page } = await listMallProducts({ ...question, ...part }, at)
    return { list: page?.list?.map(toMallProduct), totalCount: page?.totalCount }
  }
  const list = usePagedList({
    question: () => ({ key: filter.key.trim() || undefined }),
    load: loadPage,
    key: ({ id }: MallProduct) => id,
    limit: 100,
    // `rows` can filter just what has been loaded, so a chosen category needs more than the first
    // page.
    whole: () => categoryId.value, // the server doesn't sort by category
  })

  // ---------- By category ----------

  const categories = useEntries({
    word: '分类',
    async read() {
      const reply = await listMallCategories(at)
      // The reply may hold its rows under either name; neither gives an empty list.
      return (reply.list ?? reply.data ?? []).map(toMallCategory)
    },
    more: () => ({}),
    wrong: ({ name }) =>
      name.trim() ? (name.trim().length > 60 ? '分类名称不能超过 60 字' : '') : '请输入分类名称',
    body: ({ name, imageUrl }) => ({ name: name.trim(), iconUrl: forceHttpsOss(imageUrl) }),
    save: (body) => saveMallCategory(body, at),
    remove: (ids) => deleteMallCategories(ids, at),
    removal: ({ name }) => ({
      title: '确认删除分类',
      content: `确定删除分类「${name}」吗？若该分类下仍有商品，系统将自动拦截删除。`,
    }),
  })
  const categoryId = ref('')
  watch(
    () => categories.list.value,
    (known) => {
      // A deleted category can't stay chosen, or `rows` would go on filtering by an id that no
      // button offers. Until the categories are known, the choice is left alone.
      if (known && !known.some(({ id }) => id === categoryId.value)) categoryId.value = ''
    },
  )

  const rows = computed(() =>
    list.rows.filter((product) => !categoryId.value || product.categoryId === categoryId.value),
  )

  // ---------- One of them ----------

  /** On its card, until the list loads again */
  function show(id: string, change: (now: MallProduct) => MallProduct) {
    const now = list.rows.find((product) => product.id === id)
    if (now) list.replace(change(now))
  }

  const lock = ref(false)
  const write = { lock, reload: list.reload }

  const shelve = useAction(
    async (product: MallProduct) => {
      const isOnSale = !product.isOnSale
      await updateMallProductStatus(product.id, Number(isOnSale), at)
      // Spreads `now` and not the `product` of the click: figures that were put on the card
      // meanwhile, such as those of its SKUs, stay.
      show(product.id, (now) => ({ ...now, isOnSale }))
      toastSuccess(isOnSale ? '商品已上架' : '商品已下架')
    },
    {
      ask: ({ name, isOnSale }) =>
        isOnSale
          ? {
              title: '确认下架商品',
              content: `确定下架「${name}」吗？下架后前台参会人将无法浏览或下单。`,
              confirmText: '确认下架',
              tone: 'danger',
            }
          : {
              title: '确认上架商品',
              content: `确定将「${name}」重新上架销售吗？`,
              confirmText: '确认上架',
            },
      failed: '操作失败，请稍后重试',
      ...write,
    },
  )

  const remove = useAction(
    async ({ id }: { id: string; name: string }) => {
      await deleteMallProducts([id], at)
      toastSuccess('商品已删除')
      // The form may be open on this very product, which can no longer be saved.
      form.close()
    },
    {
      // Asked from the open form, the question also tells what becomes of SKUs and past orders;
      // from the list it is shorter.
      ask: ({ name }) => ({
        ...(form.opened
          ? {
              title: '确认永久删除商品',
              content: `确定删除商品「${name}」吗？删除后该商品及其 SKU 将立即下架且不可再售，已产生历史订单不受影响。`,
            }
          : {
              title: '确认删除商品',
              content: `确定永久删除商品「${name}」吗？删除后该商品将不再对用户可见且无法恢复。`,
            }),
        confirmText: '确认删除',
        tone: 'danger',
      }),
      failed: '删除商品失败',
      ...write,
    },
  )

  const form = useRecordForm({
    name: '商品',
    async load(id): Promise<ProductRecord> {
      const { result, data } = await getMallProduct(id, at)
      const { product, skus } = result ?? data ?? {}
      // An empty form in place of the record could be saved over the real product, so a reply
      // without one counts as a failure.
      if (!product) throw new Error('未获取到商品详情数据，已禁用保存防误覆盖')
      return { product: product as Row, skus: rowsOf(skus) }
    },
    // A new product starts in the chosen category, or else in the first one. With no categories
    // loaded it has none, and `productFault` refuses it until one is picked.
    toForm: (sent?: ProductRecord) =>
      sent ? toProductForm(sent) : newProductForm(categoryId.value || categories.list.value?.[0]?.id),
    wrong: productFault,
    clash: skuClash,
    keyOf: keyOfSku,
    async save(typed, sent) {
      await saveMallProduct(productBody(typed, normalizeId(sent?.product.id)), at)
      toastSuccess(sent ? '商品已更新' : '商品已创建')
    },
    async alike({ name }) {
      // The search can find more than the exact name, hence the filter below. Just the first 100
      // finds are looked at.
      const { list: found = [] } = await loadPage({ page: 1, limit: 100 }, { key: name.trim() })
      return found.filter((product) => product.name === name.trim()).map(({ id }) => id)
    },
    reload: list.reload,
  })

  // The categories load quietly whatever the caller asks; `how` is for the product list alone.
  const reload = (how?: { quiet: boolean }) =>
    Promise.all([categories.list.reload({ quiet: true }), list.reload(how)])

  return reactive({
    filter,
    list,
    loadPage,
    reload,
    categories,
    categoryId,
    rows,
    show,
    shelve,
    remove,
    form,
    busy: lock,
  })
}
