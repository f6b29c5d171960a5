import { spawnSync } from 'node:child_process'

/** What a command prints; nothing where there is no such command. */
export const answer = (command) => spawnSync(command, { shell: true, encoding: 'utf8' }).stdout.trim()

const names = ['chromium-headless-shell', 'chromium', 'google-chrome']

/** @returns {string | undefined} the browser for the walks and the benchmark; without one, Playwright looks for its own */
export const chromium = () =>
  process.env.CHROMIUM ?? names.map((name) => answer(`command -v ${name}`)).find(Boolean)
