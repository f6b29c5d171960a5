/** What the login page stands without: rights, waiting scans, releases, and where every other page lies. */
export { startRoot } from './root.ts'
export { screens } from './screens.ts'
