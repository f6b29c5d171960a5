/**
 * Most browsers never ask again for a module or a stylesheet that was lost once, but they do for what `fetch` reads:
 * so a build's files are read first, and stand in the browser's cache when the page needs them.
 */
async function read(file: string, cache?: RequestCache) {
  const text = await (await fetch(file, { cache })).text()
  // Some browsers take half a reply for a whole one, and some hosts answer for a missing file with the start page
  if (!/wholeFile ?[=:]/.test(text)) throw new Error(`${file} is missing`)
  return text
}

/** The browser's own cache may hold that page for a year: later attempts go past it. */
const readSurely = (file: string) =>
  read(file)
    .catch(() => read(file, 'reload'))
    .catch(() => read(file, 'reload'))

export async function loadStyles(file: string) {
  const style = document.createElement('style')
  style.textContent = await readSurely(file)
  return style
}

/** For what the browser, or a library, then loads in its own way. `npm run dev` marks no ends. */
export async function readFirst(file: string) {
  // The worker has all that fits on the device
  const isKept = navigator.serviceWorker?.controller && (await caches.match(file, { ignoreVary: true }))
  if (import.meta.env.PROD && !isKept) await readSurely(file)
}

async function loadScript(file: string) {
  await readFirst(file)
  const link = document.createElement('link')
  link.rel = 'modulepreload'
  link.href = file
  return link
}

const parts = new Map<string, Promise<HTMLElement>>()

function load(file: string) {
  if (document.head.querySelector(`[src='${file}'], [href='${file}']`)) return // came with the page
  if (!parts.has(file)) {
    const part = file.endsWith('.css') ? loadStyles(file) : loadScript(file)
    parts.set(file, part)
    part.catch(() => parts.delete(file))
  }
  return parts.get(file)
}

/** In builds, this stands before each `import()`, in place of the build tool's own. */
export async function __vitePreload<Module>(start: () => Promise<Module>, files: string[] = []) {
  const { imports } = JSON.parse(document.querySelector('[type=importmap]')!.textContent!)
  const arrived = await Promise.all(files.map((file) => load(imports[`/${file}`] ?? `/${file}`)))
  // Only now: some browsers ask for all that a script imports as soon as they see it
  for (const part of arrived) if (part && !part.isConnected) document.head.append(part)
  return start()
}
