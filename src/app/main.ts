import { createPinia } from 'pinia'
import { createApp } from 'vue'
import '@/components/look.css'
import { startPages, topPage } from '@/platform/pages.ts'
import { keepOffline } from '@/platform/runtime.ts'
import { sayFailure } from '@/components/useAction.ts'
import PageStack from './PageStack.vue'
import { screens } from './screens.ts'

const app = createApp(PageStack)
app.use(createPinia())
app.config.errorHandler = (error) => {
  sayFailure(error, '操作失败，请重试')
  console.error(error)
}
startPages()
app.mount('#app')
// The first page goes first; the rest of the build follows
if (import.meta.env.PROD) void screens[topPage.value!.path]().finally(keepOffline)
