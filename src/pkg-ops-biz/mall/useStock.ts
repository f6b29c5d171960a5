/*
 * Shows the stock of one product's SKUs and changes it by a signed difference. `open` sets the
 * product and loads its SKUs, from which `sku`, `change` and `after` follow together with the
 * form. An adjustment goes through `agreed` twice, once to ask and once just before sending;
 * `look` is what reads the latest stock for it.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { Outdated, useAction, whyOf } from '@/components/useAction.ts'
import { useAgreed } from '@/components/useAgreed.ts'
import { useDraft } from '@/components/useDraft.ts'
import { useLoad } from '@/components/useLoad.ts'
import { adjustMallSkuStock, getMallProduct } from '@/services/api/mall.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { readNumber } from '@/services/format/number.ts'
import { rowsOf } from '@/services/format/record.ts'
import { isUnconfirmed } from '@/services/request.ts'
import { toMallSku, withSkus, type MallProduct } from './products.ts'

/**
 * Negative numbers bring their own minus: 5 gives "+5", -3 gives "-3".
 */
const signed = (amount: number) => (amount > 0 ? `+${amount}` : String(amount))

/** The stock of one product, SKU by SKU. `show` puts what they say on its card. */
export function useStock(
  at: string,
  show: (id: string, change: (product: MallProduct) => MallProduct) => void,
) {
  const product = shallowRef<MallProduct>()
  const skus = useLoad(
    async (shown) => {
      const { result, data } = await getMallProduct(shown!.id, at)
      const found = rowsOf((result ?? data)?.skus).map(toMallSku)
      // Hands the SKUs just read to the card as well, so that it shows the same stock as this
      // editor.
      show(shown!.id, (now) => withSkus(now, found))
      return found
    },
    () => product.value,
  )
  const chosen = ref('')
  // Falls back to the first SKU when `chosen` is empty or names one that is no longer in the list.
  const sku = computed(() => skus.value?.find(({ id }) => id === chosen.value) ?? skus.value?.[0])

  const nothing = { quantity: '', remark: '' }
  const form = reactive({ sign: 1 as 1 | -1, ...nothing })
  useDraft(() => product.value !== undefined && form.quantity + form.remark !== '')
  /** 0 until a whole number is there */
  const change = computed(() => {
    // The direction comes from `sign` alone: "5" with sign -1 gives -5, while a typed negative
    // number gives 0.
    const count = readNumber(form.quantity, { whole: true }) ?? 0
    return count > 0 ? count * form.sign : 0
  })
  const after = computed(() => (sku.value?.stock ?? 0) + change.value)
  /** Whoever has ordered gets theirs */
  const isTooLittle = computed(() => change.value !== 0 && after.value < (sku.value?.locked ?? 0))

  // `product` has to be set before the reload, since the loader takes its id from there. Clearing
  // `chosen` selects the first SKU.
  function open(wanted: MallProduct) {
    product.value = wanted
    Object.assign(form, { sign: 1, ...nothing })
    chosen.value = ''
    void skus.reload({ quiet: true })
  }

  // Checks the amount against stock read just now, not against what is on screen. With 20 in stock
  // and 8 locked, -12 passes because 8 remain, and -13 is refused. A SKU that has gone also
  // empties the form.
  async function look(id: string, amount: number) {
    if (!(await skus.reload({ quiet: true })))
      throw new Error(whyOf(skus.error) || '读取最新库存失败，请稍后重试')
    const now = skus.value!.find((one) => one.id === id)
    if (!now) {
      Object.assign(form, nothing) // it was meant for no other
      throw new Outdated('该规格已被删除，请核对后再操作')
    }
    if (now.stock + amount < now.locked) throw new Outdated(`调整后库存不能小于已锁定库存 (${now.locked})`)
    return now
  }
  const agreed = useAgreed(
    async (id: string, amount: number) => {
      const { name, stock } = await look(id, amount)
      return { name, stock }
    },
    // A colleague may have counted the same parcel
    (then, { stock }) => `库存已由 ${then.stock} 变为 ${stock}，请核对后再操作`,
  )

  const adjust = useAction(
    async (skuId: string, amount: number) => {
      await agreed.still(skuId, amount)
      try {
        await adjustMallSkuStock({ skuId, amount, remark: form.remark.trim() || undefined }, at)
      } catch (error) {
        // It's a difference: sent twice, it counts twice
        if (isUnconfirmed(error)) Object.assign(form, nothing)
        // After any other failure the quantity and remark stay in the form for another try.
        throw error
      }
      Object.assign(form, nothing)
      toastSuccess(`库存已更新 (${signed(amount)})`)
    },
    {
      async ask(skuId, amount) {
        // The dialog uses the stock that `agreed.ask` returns, not the one in `sku`: from 20 with
        // -5 it announces 15.
        const { name, stock } = await agreed.ask(skuId, amount)
        return {
          title: '确认调整 SKU 库存',
          content: `确定将「${name}」库存调整 ${signed(amount)}（由 ${stock} 变更为 ${stock + amount}）吗？`,
          confirmText: '确认调整',
          tone: amount < 0 ? 'danger' : undefined,
        }
      },
      failed: '调整库存失败',
      reload: skus.reload,
      unsure: '上次调整结果未确认，可能已经生效，请先核对库存。',
    },
  )

  return reactive({
    product,
    open,
    close: () => void (product.value = undefined),
    skus,
    chosen,
    sku,
    form,
    change,
    after,
    isTooLittle,
    adjust,
  })
}
