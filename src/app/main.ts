import { createPinia } from 'pinia'
import { createApp } from 'vue'
import '@/components/look.css'
import { startPages } from '@/platform/pages.ts'
import { sayFailure } from '@/components/useAction.ts'
import PageStack from './PageStack.vue'

const app = createApp(PageStack)
app.use(createPinia())
app.config.errorHandler = (error) => {
  sayFailure(error, '操作失败，请重试')
  console.error(error)
}
startPages()
app.mount('#app')
