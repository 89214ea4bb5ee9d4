/**
 * Who may look into whom. A room is a folder; it may import itself, the rooms listed behind it, and what those
 * may import. What must go the other way travels by a route name, a function handed in, or the event bus.
 */
const base = 'renderer/account'
const automation = (room: string) => `renderer/automation/${room}`
const screen = (room: string) => `renderer/screens/${room}`
const engine = (room: string) => `sandbox/engine/${room}`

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
  // The files that stand in a folder itself join its rooms.
  'sandbox/engine/*': [engine('samples')],
}

const everything = [...Object.keys(client), ...Object.keys(sandbox)]

const rooms: Record<string, readonly string[]> = {
  ...client,
  ...sandbox,
  'renderer/*': [base],
  scripts: everything,
  tests: ['scripts'],
  '*': ['scripts'],
}

/** The room a file lies in, by its path from the project's folder; none in a folder that isn't listed. */
export function roomOf(file: string): string | undefined {
  const inFolderItself = file.replace(/[^/]*$/, '*')
  if (inFolderItself in rooms) return inFolderItself
  return Object.keys(rooms).find((room) => file.startsWith(`${room}/`))
}

export function mayImport(from: string, to: string): boolean {
  return from === to || (rooms[from] ?? []).some((below) => mayImport(below, to))
}
