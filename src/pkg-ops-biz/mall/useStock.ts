import { computed, reactive, ref, shallowRef } from 'vue'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { adjustMallSkuStock, getMallProduct } from '@/services/api/mall.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { readNumber } from '@/services/format/number.ts'
import { rowsOf } from '@/services/format/record.ts'
import { isUnconfirmed } from '@/services/request.ts'
import { toMallSku, withSkus, type MallProduct } from './products.ts'

/** The stock of one product, SKU by SKU. `show` puts what they say on its card, until the list loads again. */
export function useStock(at: string, show: (product: MallProduct) => void) {
  const product = shallowRef<MallProduct>()
  const skus = useLoad(
    async (shown) => {
      const { result, data } = await getMallProduct(shown!.id, at)
      const found = rowsOf((result ?? data)?.skus).map(toMallSku)
      show(withSkus(shown!, found))
      return found
    },
    () => product.value,
  )
  const chosen = ref('')
  const sku = computed(() => skus.value?.find(({ id }) => id === chosen.value) ?? skus.value?.[0])

  const nothing = { quantity: '', remark: '' }
  const form = reactive({ sign: 1 as 1 | -1, ...nothing })
  /** 0 until a whole number is there */
  const change = computed(() => {
    const count = readNumber(form.quantity, { whole: true }) ?? 0
    return count > 0 ? count * form.sign : 0
  })
  const signed = computed(() => (change.value > 0 ? `+${change.value}` : String(change.value)))
  const after = computed(() => (sku.value?.stock ?? 0) + change.value)
  /** Whoever has ordered gets theirs */
  const isTooLittle = computed(() => change.value !== 0 && after.value < (sku.value?.locked ?? 0))

  function open(wanted: MallProduct) {
    product.value = wanted
    Object.assign(form, { sign: 1, ...nothing })
    chosen.value = ''
    void skus.reload({ quiet: true })
  }

  const adjust = useAction(
    async () => {
      const body = { skuId: sku.value!.id, amount: change.value, remark: form.remark.trim() || undefined }
      const done = `库存已更新 (${signed.value})`
      try {
        await adjustMallSkuStock(body, at)
      } catch (error) {
        // It's a difference: sent twice, it counts twice
        if (isUnconfirmed(error)) Object.assign(form, nothing)
        throw error
      }
      Object.assign(form, nothing)
      toastSuccess(done)
    },
    {
      async ask() {
        if (!(await skus.reload({ quiet: true }))) throw new Error('读取最新库存失败，请稍后重试')
        const { name, stock, locked } = sku.value!
        if (isTooLittle.value) throw new Outdated(`调整后库存不能小于已锁定库存 (${locked})`)
        return {
          title: '确认调整 SKU 库存',
          content: `确定将「${name}」库存调整 ${signed.value}（由 ${stock} 变更为 ${after.value}）吗？`,
          ...{ confirmText: '确认调整', confirmColor: change.value < 0 ? '#dc2626' : '#2563eb' },
        }
      },
      ...{ failed: '调整库存失败', reload: skus.reload },
      unsure: '上次调整结果未确认，可能已经生效，请先核对库存。',
    },
  )

  return reactive({
    ...{ product, open, close: () => void (product.value = undefined) },
    ...{ skus, chosen, sku, form, change, signed, after, isTooLittle, adjust },
  })
}
