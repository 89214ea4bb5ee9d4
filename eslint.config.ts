/*
 * Sets the lint rules for the project: the presets for TypeScript and Vue come first, then the
 * project's own entries adjust them. Scripts in `.vue` files go through the TypeScript parser, so
 * that the TypeScript rules can read them too. The last two entries cover only some files: one
 * needs type information, the other restricts imports in `renderer`.
 */
import pluginVue from 'eslint-plugin-vue'
import tseslint from 'typescript-eslint'
import { allowedImportsRule } from './scripts/lint/allowed-imports-rule.ts'

/**
 * The order counts: where several entries match a file, the later one wins, so the `off` rules
 * must stay below the Vue preset. An entry with nothing but `ignores` excludes its folders from
 * linting altogether; beside `files`, `ignores` only narrows that entry.
 */
export default tseslint.config(
  { ignores: ['out/', 'dist/', '.cache/', 'node_modules/'] },
  tseslint.configs.recommended,
  pluginVue.configs['flat/recommended'],
  {
    files: ['**/*.vue'],
    languageOptions: { parserOptions: { parser: tseslint.parser } },
  },
  {
    plugins: { quorvix: { rules: { 'import-directions': allowedImportsRule } } },
    rules: {
      'quorvix/import-directions': 'error',
      curly: ['error', 'multi-line'],
      '@typescript-eslint/no-explicit-any': 'error',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', ignoreRestSiblings: true }],
      'vue/multi-word-component-names': 'off',
      'vue/require-default-prop': 'off',
      // Prettier formats the templates, so turn these rules off.
      'vue/max-attributes-per-line': 'off',
      'vue/singleline-html-element-content-newline': 'off',
      'vue/multiline-html-element-content-newline': 'off',
      'vue/html-self-closing': 'off',
      'vue/html-indent': 'off',
      'vue/html-closing-bracket-newline': 'off',
    },
  },
  {
    files: ['**/*.{ts,vue}'],
    languageOptions: { parserOptions: { projectService: true, extraFileExtensions: ['.vue'] } },
    rules: { '@typescript-eslint/no-floating-promises': 'error' },
  },
  {
    files: ['renderer/**/*.{ts,vue}'],
    // These two files need Ant Design Vue itself: they can't import `@/ui`, because `@/ui` imports them.
    ignores: ['renderer/ui/**', 'renderer/foundation/page/{feedback,global-modal}.ts'],
    rules: {
      'no-restricted-imports': [
        'error',
        { patterns: [{ regex: '^ant-design-vue', message: 'Take the component library from @/ui.' }] },
      ],
    },
  },
)
