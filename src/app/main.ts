import '@/platform/missingMethods.ts'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import '@/components/look.css'
import { loadStyles } from '@/platform/buildFiles.ts'
import '@/platform/handScanner.ts' // from the start: its keys press no button
import { relaunch, startPages, topPage } from '@/platform/pages.ts'
import { HOME, LOGIN } from '@/platform/routes.ts'
import { keepOffline, onLostFailure } from '@/platform/runtime.ts'
import { sayFailure } from '@/components/useAction.ts'
import { getToken } from '@/services/session.ts'
import PageStack from './PageStack.vue'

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
void showPages()
setTimeout(startRest, topPage.value?.path === LOGIN ? 100 : 0) // the login page is painted first

/** Without styles, icons fill the screen. No browser asks twice for them, and half of them may pass for all. */
async function showPages() {
  const link = document.querySelector<HTMLLinkElement>('link[rel=stylesheet]')
  const isWhole = getComputedStyle(document.documentElement).getPropertyValue('--whole')
  if (link && !isWhole) {
    const styles = await loadStyles(link.href).catch(() => undefined)
    if (!styles) return void setTimeout(showPages, 3000)
    link.after(styles)
  }
  app.mount('#app')
}

/** Goes on until it's there: without it no waiting scan leaves the device. */
async function startRest() {
  const rest = await import('./rest.ts').catch(() => undefined)
  if (!rest) return void setTimeout(startRest, 3000)
  rest.startRoot()
  const { path } = topPage.value!
  const next = rest.screens[path === LOGIN ? HOME : path]
  // The page that's needed next goes first; the rest of the build follows
  if (import.meta.env.PROD) void next().then(keepOffline, keepOffline)
}
