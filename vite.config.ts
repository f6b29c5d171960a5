import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'
import { offline, trustImportMap } from './vite.plugins.ts'

export default defineConfig({
  plugins: [vue(), trustImportMap(), offline()],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  build: {
    chunkSizeWarningLimit: 700, // three alone is 570 kB
    assetsInlineLimit: 0,
    chunkImportMap: true, // else a changed word renames most files, and phones load them all again
    license: { fileName: 'licenses.md' },
  },
  test: {
    environment: 'happy-dom',
    include: ['src/**/*.test.ts', 'sandbox/**/*.test.ts'],
  },
})
