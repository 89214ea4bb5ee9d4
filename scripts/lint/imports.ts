import { existsSync, readFileSync, statSync } from 'node:fs'
import { dirname, join, relative, resolve } from 'node:path'
import ts from 'typescript'
import { aliases, root } from '../layout.ts'

const isFile = (path: string) => existsSync(path) && statSync(path).isFile()

/** A path from the project's folder, as the table of rooms writes it. */
export const fromRoot = (path: string) => relative(root, path).replaceAll('\\', '/')

/** The project's file that an import means; none for a package. */
export function importedFile(importer: string, source: string): string | undefined {
  const [head = '', ...rest] = source.replace(/\?.*/, '').split('/')
  const folder = head.startsWith('.')
    ? resolve(dirname(importer), head)
    : Object.entries(aliases).find(([alias]) => alias === head)?.[1]
  if (!folder) return undefined
  const path = join(folder, ...rest)
  return [`${path}.ts`, join(path, 'index.ts')].find(isFile) ?? path
}

const known = new Map<string, { changed: number; files: string[] }>()

/** What must be loaded before the file. An `import()` comes later, and so closes no circle. */
function staticImportsOf(file: string): string[] {
  if (!/\.(ts|vue|mjs)$/.test(file) || !isFile(file)) return []
  const changed = statSync(file).mtimeMs
  const cached = known.get(file)
  if (cached?.changed === changed) return cached.files
  const text = readFileSync(file, 'utf8').replace(/^<template[^]*^<\/template>|<\/?script[^>]*>/gm, '')
  const files = ts
    .createSourceFile('file.ts', text, ts.ScriptTarget.Latest)
    .statements.filter((node) => ts.isImportDeclaration(node) || ts.isExportDeclaration(node))
    .flatMap(({ moduleSpecifier: source }) =>
      source && ts.isStringLiteral(source) ? (importedFile(file, source.text) ?? []) : [],
    )
  known.set(file, { changed, files })
  return files
}

/** The files by which one leads to the other, if it does. `seen` spares the files that are known not to. */
export function wayOfImports(from: string, to: string, seen: Set<string>): string[] | undefined {
  if (from === to) return [to]
  if (seen.has(from)) return undefined
  seen.add(from)
  for (const next of staticImportsOf(from)) {
    const way = wayOfImports(next, to, seen)
    if (way) return [from, ...way]
  }
  return undefined
}
