import { createPinia } from 'pinia'
import { createApp } from 'vue'
import '@/components/look.css'
import '@/platform/handScanner.ts' // from the start: its keys press no button
import { relaunch, startPages, topPage } from '@/platform/pages.ts'
import { LOGIN } from '@/platform/routes.ts'
import { keepOffline, onLostFailure } from '@/platform/runtime.ts'
import { sayFailure } from '@/components/useAction.ts'
import { getToken } from '@/services/session.ts'
import PageStack from './PageStack.vue'
import { startRoot } from './root.ts'
import { screens } from './screens.ts'

// No call works without it. Nothing is drawn then: what index.html says of old browsers stays
if (!('timeout' in AbortSignal)) throw new Error('This browser is too old')

const app = createApp(PageStack)
app.use(createPinia())
const onUnhandled = (error: unknown) => {
  sayFailure(error, '操作失败，请重试')
  console.error(error)
}
app.config.errorHandler = onUnhandled
onLostFailure(onUnhandled)
startPages()
// Without a detour over the page that would send there
if (topPage.value?.tab && !getToken()) relaunch(`/${LOGIN}`)
startRoot()
app.mount('#app')
// The first page goes first; the rest of the build follows
if (import.meta.env.PROD) void screens[topPage.value!.path]().then(keepOffline, keepOffline)
