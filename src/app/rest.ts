/** The rest of the app: the login page stands without waiting scans, rights, releases, and a list of all pages. */
export { startRoot } from './root.ts'
export { screens } from './screens.ts'
