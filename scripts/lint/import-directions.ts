import type { Rule } from 'eslint'
import { mayImport, roomOf } from '../rooms.ts'
import { fromRoot, importedFile, wayOfImports } from './imports.ts'

/** Tests of the sandbox's families tell their stories through the whole server, or the built one. */
const isTestOfEngine = (file: string, to: string) =>
  /^sandbox\/engine\/.*\.test\.ts$/.test(file) && (to.startsWith('sandbox/engine/') || to === 'scripts')

/** Imports go down, never up or round; a folder that the table of rooms doesn't list is closed. */
export const importDirections: Rule.RuleModule = {
  meta: { type: 'problem', schema: [] },
  create({ filename, report }) {
    const file = fromRoot(filename)
    const from = roomOf(file)
    if (!from) {
      return { Program: (node) => report({ node, message: 'This folder is not in scripts/rooms.ts' }) }
    }
    const seen = new Set<string>()

    function check(node: Rule.Node, source: unknown): void {
      const imported = typeof source === 'string' && importedFile(filename, source)
      if (!imported || !from) return
      const to = roomOf(fromRoot(imported))
      if (!to || !(mayImport(from, to) || isTestOfEngine(file, to))) {
        return report({ node, message: `${from} may not import ${to ?? fromRoot(imported)}` })
      }
      const circle = node.type !== 'ImportExpression' && wayOfImports(imported, filename, seen)
      if (circle) report({ node, message: `A circle of imports: ${circle.map(fromRoot).join(' -> ')}` })
    }

    return {
      ImportDeclaration: (node) => check(node, node.source.value),
      ExportNamedDeclaration: (node) => check(node, node.source?.value),
      ExportAllDeclaration: (node) => check(node, node.source.value),
      ImportExpression: (node) => check(node, node.source.type === 'Literal' ? node.source.value : undefined),
    }
  },
}
