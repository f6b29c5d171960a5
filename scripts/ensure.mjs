// Runs before start, dev, test and bench, without any package: brings in what is missing.
import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { answer, chromium } from './chromium.mjs'

const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
/** Through the shell: on Windows nothing else finds npm */
const run = (command) => spawnSync(command, { shell: true, stdio: 'inherit', env }).status === 0
const packages = (file) => (existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')).packages : {})

const have = packages('node_modules/.package-lock.json') // npm writes it last, so a broken install counts as missing
const missing = ([path, { version, optional }]) => path && !optional && have[path]?.version !== version
if (Object.entries(packages('package-lock.json')).some(missing)) {
  // NODE_ENV may be production, where npm leaves the build tools out
  if (!run('npm ci --include=dev --loglevel=error')) process.exit(1)
}

const installOnDebian = (names) =>
  process.getuid?.() === 0 && run(`apt-get update -qq; apt-get install -qq --no-install-recommends ${names}`)

if (process.argv.includes('chromium')) {
  const hasFont = () => process.platform !== 'linux' || answer('fc-list :lang=zh')
  if (!hasFont()) installOnDebian('fontconfig fonts-wqy-microhei')
  if (!hasFont())
    console.warn('Walks that measure texts need a Chinese font: install one, such as fonts-wqy-microhei.')

  if (!chromium()) installOnDebian('chromium-headless-shell')
  if (!chromium() && !run('npx playwright install chromium-headless-shell')) {
    console.error('The browser tests need Chromium: install it, or set CHROMIUM to its path.')
    process.exit(1)
  }
}
