import { readdirSync, statSync } from 'node:fs'
import { join } from 'node:path'

const changedOn = (path: string) => statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0

/** The walks see what was built: on an old build they would pass, whatever the sources say now. */
export default function refuseOldBuild() {
  if (process.env.DIST) return // whoever names a build means that one
  const inside = (folder: string) =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' }).map((name) => join(folder, name))
  // A folder changes with each file that comes or goes
  const sources = ['src', 'public', ...inside('src'), ...inside('public')].filter(
    (path) => !path.endsWith('.test.ts'),
  )
  const others = ['index.html', 'vite.config.ts', 'vite.plugins.ts', '.env.demo']
  const built = changedOn('dist/index.html')
  const newer = [...sources, ...others].find((path) => changedOn(path) > built)
  if (newer)
    throw new Error(`dist is missing or older than ${newer}. Build first: npm run build -- --mode demo`)
}
