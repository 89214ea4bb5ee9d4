import { existsSync, readFileSync, statSync } from 'node:fs'
import { dirname, join, relative, resolve } from 'node:path'
import ts from 'typescript'
import { aliases, root } from '../paths.ts'

const isFile = (path: string) => existsSync(path) && statSync(path).isFile()

/**
 * Converts an absolute path to a path relative to the project's folder, like the paths in
 * `scripts/allowed-imports.ts`.
 */
export const toProjectPath = (absolutePath: string): string =>
  relative(root, absolutePath).replaceAll('\\', '/')

/**
 * Returns the path of the project file that an import refers to, or undefined if the import refers to a
 * package.
 */
export function resolveImport(importingFile: string, importPath: string): string | undefined {
  const [head = '', ...rest] = importPath.replace(/\?.*/, '').split('/')
  const folder = head.startsWith('.')
    ? resolve(dirname(importingFile), head)
    : Object.entries(aliases).find(([alias]) => alias === head)?.[1]
  if (!folder) return undefined
  const path = join(folder, ...rest)
  return [`${path}.ts`, join(path, 'index.ts')].find(isFile) ?? path
}

const importCache = new Map<string, { changed: number; files: string[] }>()

/**
 * Returns the files that a file imports. Dynamic imports are left out, because they are loaded later and
 * can't cause a circular import.
 */
function staticImportsOf(file: string): string[] {
  if (!/\.(ts|vue|mjs)$/.test(file) || !isFile(file)) return []
  const changed = statSync(file).mtimeMs
  const cached = importCache.get(file)
  if (cached?.changed === changed) return cached.files
  const text = readFileSync(file, 'utf8').replace(/^<template[^]*^<\/template>|<\/?script[^>]*>/gm, '')
  const files = ts
    .createSourceFile('file.ts', text, ts.ScriptTarget.Latest)
    .statements.filter((node) => ts.isImportDeclaration(node) || ts.isExportDeclaration(node))
    .flatMap(({ moduleSpecifier: source }) =>
      source && ts.isStringLiteral(source) ? (resolveImport(file, source.text) ?? []) : [],
    )
  importCache.set(file, { changed, files })
  return files
}

/**
 * Returns the chain of imports that leads from one file to the other, or undefined if there is none.
 * `searchedFiles` contains the files that were already searched without success.
 */
export function findImportChain(
  fromFile: string,
  toFile: string,
  searchedFiles: Set<string>,
): string[] | undefined {
  if (fromFile === toFile) return [toFile]
  if (searchedFiles.has(fromFile)) return undefined
  searchedFiles.add(fromFile)
  for (const next of staticImportsOf(fromFile)) {
    const chain = findImportChain(next, toFile, searchedFiles)
    if (chain) return [fromFile, ...chain]
  }
  return undefined
}
