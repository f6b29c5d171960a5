import prettier from 'eslint-config-prettier'
import vue from 'eslint-plugin-vue'
import { defineConfig } from 'eslint/config'
import globals from 'globals'
import tseslint from 'typescript-eslint'

const packages = ['onsite', 'stage-academic', 'logistics', 'ops-biz', 'media', 'finance', 'activity-setup']
const features = ['@/pages/**', ...packages.map((name) => `@/pkg-${name}/**`)]
// Imports run downwards; each room lists the ones above it
const above = {
  platform: ['@/services/**', '@/stores/**', '@/components/**', '@/renderer/**', ...features],
  services: ['@/stores/**', '@/components/**', '@/renderer/**', ...features],
  stores: ['@/components/**', '@/renderer/**', ...features],
  components: ['@/renderer/**', ...features],
  renderer: features,
}
const wall = (files, group) => ({
  files,
  rules: { 'no-restricted-imports': ['error', { patterns: [{ group: ['@/app/**', ...group] }] }] },
})

export default defineConfig(
  { ignores: ['dist', 'test-results'] },
  tseslint.configs.recommended,
  vue.configs['flat/recommended'],
  {
    files: ['**/*.{ts,vue}'],
    languageOptions: {
      globals: globals.browser,
      parserOptions: {
        parser: tseslint.parser,
        projectService: true,
        tsconfigRootDir: import.meta.dirname,
        extraFileExtensions: ['.vue'],
      },
    },
    rules: {
      'no-undef': 'off',
      '@typescript-eslint/no-floating-promises': 'error',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', varsIgnorePattern: '^_' }],
      'vue/no-v-html': 'error',
      'vue/require-default-prop': 'off',
    },
  },
  { files: ['**/*.{js,mjs}'], languageOptions: { globals: globals.node } },
  // Only platform/ touches the browser's own objects
  {
    files: ['src/**/*.{ts,vue}'],
    ignores: ['src/platform/**', 'src/**/*.test.ts'],
    rules: {
      'no-restricted-globals': ['error', 'window', 'navigator', 'localStorage', 'sessionStorage', 'history'],
    },
  },
  ...Object.entries(above).map(([room, group]) => wall([`src/${room}/**/*.{ts,vue}`], group)),
  // A feature never reaches into another one. Within a package, features meet in shared folders by relative path
  wall(['src/pages/**/*.{ts,vue}', 'src/pkg-*/**/*.{ts,vue}'], features),
  prettier,
)
