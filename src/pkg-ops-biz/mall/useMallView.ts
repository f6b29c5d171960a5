import { reactive } from 'vue'
import { currentPage } from '@/components/page/pageContext.ts'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { extractMallOrderSn, mallOrderStatusOptions } from './orders.ts'

/** What staff look at and look for: it stays when they go on to another account. */
function createMallView() {
  const { handed, query } = currentPage()
  const orderSn = extractMallOrderSn(handed.orderSn ?? '')
  const status = query.status?.toUpperCase()
  return reactive({
    tab: (!orderSn && query.tab === 'products' ? 'products' : 'orders') as 'orders' | 'products',
    orders: {
      key: orderSn,
      status: mallOrderStatusOptions.find(({ value }) => value === status)?.value ?? '',
    },
    products: { key: '' },
  })
}

export const { start: startMallView, use: useMallView } = sharedByPage(createMallView)
