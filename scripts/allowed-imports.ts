/**
 * Defines from which folders each folder may import code. A folder may import from the folders in its list,
 * and from all folders that these may import.
 */
const base = 'renderer/account'
const automation = (folder: string) => `renderer/automation/${folder}`
const screen = (folder: string) => `renderer/screens/${folder}`
const engine = (folder: string) => `sandbox/engine/${folder}`

const screens = {
  [screen('market')]: [base],
  [screen('home')]: [screen('market')],
  [screen('records')]: [automation('run')],
  [screen('robots')]: [screen('records'), screen('market'), automation('values')],
  [screen('components')]: [screen('robots')],
  [screen('tasks')]: [screen('robots')],
  [screen('smart')]: [automation('atoms'), automation('packages')],
  [screen('editor')]: [automation('atoms'), automation('packages'), screen('home'), screen('components')],
}

const client: Record<string, readonly string[]> = {
  common: [],
  main: ['common'],
  bridge: ['common'],
  'renderer/client-sdk': ['common'],

  'renderer/foundation': ['common'],
  'renderer/api': ['renderer/foundation'],
  'renderer/ui': ['renderer/api'],
  'renderer/app': ['renderer/ui'],
  'renderer/account': ['renderer/app'],

  [automation('flow')]: [base],
  [automation('run')]: [base],
  [automation('dialog-form')]: [automation('flow')],
  [automation('values')]: [automation('dialog-form')],
  [automation('picking')]: [automation('values')],
  [automation('project')]: [automation('flow'), automation('run')],
  [automation('packages')]: [automation('project')],
  [automation('elements')]: [automation('project'), automation('picking')],
  [automation('atoms')]: [automation('elements')],

  ...screens,

  'renderer/windows/index': Object.keys(screens),
  'renderer/windows/boot': [base],
  'renderer/windows/kit': [base],
  'renderer/windows/smartcompickmenu': [base],
  'renderer/windows/batch': [automation('picking')],
  'renderer/windows/record': [automation('picking')],
  'renderer/windows/recordmenu': [automation('picking')],
  'renderer/windows/logwin': [automation('run')],
  'renderer/windows/userform': [automation('dialog-form')],
  'renderer/windows/multichat': [automation('flow')],
}

const sandbox: Record<string, readonly string[]> = {
  'sandbox/host': [],
  'sandbox/desktop': ['common', 'sandbox/host'],
  [engine('base')]: ['common'],
  [engine('http')]: [engine('base')],
  [engine('state')]: [engine('http')],
  [engine('console')]: [engine('state')],
  [engine('local')]: [engine('state'), 'sandbox/host'],
  [engine('samples')]: [engine('console'), engine('local')],
  // The files directly in `sandbox/engine/`, without those in its subfolders.
  'sandbox/engine/*': [engine('samples')],
}

const everything = [...Object.keys(client), ...Object.keys(sandbox)]

const allowedImports: Record<string, readonly string[]> = {
  ...client,
  ...sandbox,
  'renderer/*': [base],
  scripts: everything,
  tests: ['scripts'],
  '*': ['scripts'],
}

/**
 * Returns the key of the table above that stands for the folder of this file, or undefined if there is none.
 * The path must be relative to the project's folder.
 */
export function findFolderInImportRules(file: string): string | undefined {
  const entryForFiles = file.replace(/[^/]*$/, '*')
  if (entryForFiles in allowedImports) return entryForFiles
  return Object.keys(allowedImports).find((folder) => file.startsWith(`${folder}/`))
}

export function isImportAllowed(fromFolder: string, toFolder: string): boolean {
  return (
    fromFolder === toFolder ||
    (allowedImports[fromFolder] ?? []).some((allowedFolder) => isImportAllowed(allowedFolder, toFolder))
  )
}
