import type { Rule } from 'eslint'
import { isImportAllowed, findFolderInImportRules } from '../allowed-imports.ts'
import { toProjectPath, resolveImport, findImportChain } from './imports.ts'

/**
 * Whether a file is a test of the sandbox engine, and imports another part of this engine or a script. This
 * is allowed, because many of these tests use the whole engine.
 */
const isTestOfEngine = (file: string, to: string) =>
  /^sandbox\/engine\/.*\.test\.ts$/.test(file) && (to.startsWith('sandbox/engine/') || to === 'scripts')

/**
 * An ESLint rule that reports imports that `scripts/allowed-imports.ts` doesn't allow, and files that import
 * each other in a circle.
 */
export const allowedImportsRule: Rule.RuleModule = {
  meta: { type: 'problem', schema: [] },
  create({ filename, report }) {
    const file = toProjectPath(filename)
    const from = findFolderInImportRules(file)
    if (!from) {
      return {
        Program: (node) => report({ node, message: 'This folder is not in scripts/allowed-imports.ts' }),
      }
    }
    const seen = new Set<string>()

    function check(node: Rule.Node, source: unknown): void {
      const imported = typeof source === 'string' && resolveImport(filename, source)
      if (!imported || !from) return
      const to = findFolderInImportRules(toProjectPath(imported))
      if (!to || !(isImportAllowed(from, to) || isTestOfEngine(file, to))) {
        return report({ node, message: `${from} may not import ${to ?? toProjectPath(imported)}` })
      }
      const cycle = node.type !== 'ImportExpression' && findImportChain(imported, filename, seen)
      if (cycle) report({ node, message: `A circle of imports: ${cycle.map(toProjectPath).join(' -> ')}` })
    }

    return {
      ImportDeclaration: (node) => check(node, node.source.value),
      ExportNamedDeclaration: (node) => check(node, node.source?.value),
      ExportAllDeclaration: (node) => check(node, node.source.value),
      ImportExpression: (node) => check(node, node.source.type === 'Literal' ? node.source.value : undefined),
    }
  },
}
