import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'
import { markEnds, nameReader, offline, ownBackend, ownNodeEnv, trustOwnScripts } from './vite.plugins.ts'

const src = fileURLToPath(new URL('./src', import.meta.url))

export default defineConfig({
  plugins: [
    vue({ features: { optionsAPI: false } }),
    trustOwnScripts(),
    markEnds(),
    nameReader(),
    offline(),
    ownBackend(),
    ownNodeEnv(),
  ],
  resolve: {
    alias: {
      '@': src,
      '\0vite/preload-helper.js': `${src}/platform/buildFiles.ts`, // what stands before each `import()`
    },
  },
  build: {
    chunkSizeWarningLimit: 700, // three alone is 570 kB
    assetsInlineLimit: 0,
    chunkImportMap: true, // else a changed word renames most files, and phones load them all again
    modulePreload: {
      polyfill: false,
      // The names that stand before an `import()`: a module that needs no others would be missing there
      resolveDependencies: (file, others, { hostType }) =>
        hostType === 'js' && !others.length ? [file] : others,
    },
    rolldownOptions: {
      output: {
        hashCharacters: 'base36', // files without a marked end, which hosts may still keep, are named otherwise
        codeSplitting: {
          groups: [
            { name: 'start', tags: ['$initial'], priority: 1 }, // the login page waits for no more than it needs
            { name: 'kit', test: /[\\/]src[\\/]/, minShareCount: 12 }, // else a page asks for dozens of small files
          ],
        },
      },
    },
    license: { fileName: 'licenses.md' },
  },
  test: {
    environment: 'happy-dom',
    include: ['src/**/*.test.ts', 'sandbox/**/*.test.ts'],
    // From version 25 on, Node has an empty one of its own, which would stand in the way of the browser's
    execArgv: 'localStorage' in globalThis ? ['--no-experimental-webstorage'] : [],
  },
})
