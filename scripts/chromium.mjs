import { spawnSync } from 'node:child_process'

const names = ['chromium-headless-shell', 'chromium', 'google-chrome']
const where = (name) => spawnSync('sh', ['-c', `command -v ${name}`], { encoding: 'utf8' }).stdout.trim()

/** @returns {string | undefined} the browser for the walks and the benchmark */
export const chromium = () => process.env.CHROMIUM ?? names.map(where).find(Boolean)
