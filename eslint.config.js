/*
 * Lint rules for the whole project, with one rule written here: `walls`, which turns the place of
 * a file under `src` into limits on what it may import. The order of `rooms` decides which folder
 * stands above which. `features` is read from the disk when the configuration loads and reaches
 * the rule as its option, so a folder becomes a closed feature as soon as it holds a file ending
 * in `Page.vue`. The exported entries apply in order, and a later one overrides an earlier one for
 * the files both match.
 */
import { readdirSync } from 'node:fs'
import { join, relative, resolve } from 'node:path'
import prettier from 'eslint-config-prettier'
import vue from 'eslint-plugin-vue'
import { defineConfig } from 'eslint/config'
import globals from 'globals'
import tseslint from 'typescript-eslint'

/**
 * Lowest first: a file may import from its own room and from those before it. A folder that isn't
 * listed gets -1, so any room may import it, but it may import none of them.
 */
const rooms = ['platform', 'services', 'stores', 'components', 'renderer', 'features', 'app']
/**
 * "pages/home/HomePage.vue" gives "pages/", and a file outside the packages gives "".
 */
const packageOf = (file) => /^(pages|pkg-[^/]+)\//.exec(file)?.[0] ?? ''
const roomOf = (file) => rooms.indexOf(packageOf(file) ? 'features' : file.split('/')[0])

const src = join(import.meta.dirname, 'src')
/** As imports write it: Windows has its own way */
const slashed = (path) => path.replaceAll('\\', '/')
/** Folders with a page in them, such as "pages/home/" */
const features = readdirSync(src, { recursive: true, encoding: 'utf8' }).flatMap(
  (file) => /^(pages|pkg-[^/]+)\/[^/]+\/(?=.*Page\.vue$)/.exec(slashed(file))?.[0] ?? [],
)

/** Imports run downwards. A feature keeps to itself; a folder without a page is shared by its package. */
const walls = {
  meta: { schema: false },
  create(context) {
    const importer = slashed(relative(src, context.filename))
    // Exports without a source and imports with a computed path have no value here: they become
    // the text "undefined", which fails the pattern, as package names do.
    const check = (node) => {
      const name = String(node.source?.value)
      if (!/^(@|\.\.?)\//.test(name)) return
      const path = name.startsWith('@') ? join(src, name.slice(2)) : resolve(context.filename, '..', name)
      const file = slashed(relative(src, path))
      // The feature's folder, else the whole package. For shared rooms it's "", with which every
      // path starts, so they are foreign to nobody.
      const owner = context.options[0].find((folder) => file.startsWith(folder)) ?? packageOf(file)
      const isAbove = roomOf(file) > roomOf(importer)
      // "pages/home/" may not import from "pages/login/" if both hold a page. Importers outside
      // the packages, such as app/, pass.
      const isForeign = packageOf(importer) && !importer.startsWith(owner)
      if (isAbove) context.report({ node, message: 'Imports run downwards: see "rooms" in eslint.config.js' })
      else if (isForeign) context.report({ node, message: `Only files in ${owner} may import this` })
    }
    return {
      ImportDeclaration: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
      ImportExpression: check,
    }
  },
}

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
      // A part binds `v-model` to the state that it got as a prop
      'vue/no-mutating-props': ['error', { shallowOnly: true }],
      'no-restricted-syntax': [
        'error',
        {
          selector: 'ObjectExpression > SpreadElement > ObjectExpression',
          message: 'One field, one line: without the braces, TypeScript checks the names',
        },
        {
          selector: ':matches(ArrayExpression, CallExpression) > SpreadElement > ArrayExpression',
          message: 'One entry, one line: the brackets only pack several into one',
        },
      ],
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
  {
    files: ['src/**/*.{ts,vue}'],
    ignores: ['src/components/page/loadLater.ts'],
    rules: {
      'no-restricted-imports': [
        'error',
        {
          name: 'vue',
          importNames: ['defineAsyncComponent'],
          message: 'On a weak line it shows nothing: use loadLater or loadSheet',
        },
      ],
    },
  },
  {
    files: ['src/**/*.{ts,vue}'],
    plugins: { rooms: { rules: { walls } } },
    rules: { 'rooms/walls': ['error', features] }, // as an option, a new feature empties the linter's cache
  },
  prettier,
)
