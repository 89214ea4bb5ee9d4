import { dirname, relative, resolve } from 'node:path'
import type { Rule } from 'eslint'
import pluginVue from 'eslint-plugin-vue'
import tseslint from 'typescript-eslint'
import { mayImport, roomOf } from './scripts/rooms.ts'

const root = import.meta.dirname

const aliases: Record<string, string> = { '@/': 'renderer/', '@common/': 'common/' }

function importedFile(importer: string, source: string): string | undefined {
  const alias = Object.keys(aliases).find((prefix) => source.startsWith(prefix))
  if (alias) return aliases[alias] + source.slice(alias.length)
  if (source.startsWith('.')) return relative(root, resolve(dirname(importer), source))
  return undefined
}

const importDirections: Rule.RuleModule = {
  meta: { type: 'problem', schema: [] },
  create(context) {
    const from = roomOf(relative(root, context.filename))
    if (!from) return {}
    const check = (node: Rule.Node, source: unknown) => {
      if (typeof source !== 'string') return
      const file = importedFile(context.filename, source)
      const to = file && (roomOf(file) ?? roomOf(`${file}/`))
      if (to && !mayImport(from, to)) context.report({ node, message: `${from} may not import ${to}` })
    }
    return {
      ImportDeclaration: (node) => check(node, node.source.value),
      ExportNamedDeclaration: (node) => check(node, node.source?.value),
      ExportAllDeclaration: (node) => check(node, node.source.value),
      ImportExpression: (node) => check(node, node.source.type === 'Literal' ? node.source.value : undefined),
    }
  },
}

export default tseslint.config(
  { ignores: ['out/', 'dist/', '.cache/', 'node_modules/'] },
  tseslint.configs.recommended,
  pluginVue.configs['flat/recommended'],
  {
    files: ['**/*.vue'],
    languageOptions: { parserOptions: { parser: tseslint.parser } },
  },
  {
    plugins: { quorvix: { rules: { 'import-directions': importDirections } } },
    rules: {
      'quorvix/import-directions': 'error',
      '@typescript-eslint/no-explicit-any': 'error',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', ignoreRestSiblings: true }],
      'vue/multi-word-component-names': 'off',
      'vue/require-default-prop': 'off',
      // Prettier lays the templates out.
      'vue/max-attributes-per-line': 'off',
      'vue/singleline-html-element-content-newline': 'off',
      'vue/multiline-html-element-content-newline': 'off',
      'vue/html-self-closing': 'off',
      'vue/html-indent': 'off',
      'vue/html-closing-bracket-newline': 'off',
    },
  },
)
