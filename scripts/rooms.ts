/**
 * Who may look into whom. A room is a folder; it may import itself and the rooms listed behind it.
 * What must go the other way travels over the event bus, a route name, the modal registry or a function
 * handed in.
 */
const belowPages = [
  'common',
  'renderer/foundation',
  'renderer/ui',
  'renderer/flow',
  'renderer/atoms',
  'renderer/account',
]
const pages = [
  'renderer/editor',
  'renderer/boot',
  'renderer/home',
  'renderer/capture',
  'renderer/records',
  'renderer/robots',
  'renderer/components',
  'renderer/tasks',
  'renderer/market',
]

const rooms: Record<string, readonly string[]> = {
  common: [],
  main: ['common'],
  bridge: ['common'],
  'renderer/client-sdk': ['common'],
  'renderer/foundation': ['common'],
  'renderer/ui': ['common', 'renderer/foundation'],
  'renderer/kit': ['common', 'renderer/foundation', 'renderer/ui'],
  'renderer/flow': ['common', 'renderer/foundation', 'renderer/ui'],
  'renderer/atoms': ['common', 'renderer/foundation', 'renderer/ui', 'renderer/flow'],
  'renderer/account': ['common', 'renderer/foundation', 'renderer/ui'],
  ...Object.fromEntries(pages.map((room) => [room, belowPages])),
  'renderer/index': [...belowPages, ...pages],
  'sandbox/desktop': ['common'],
  'sandbox/engine': ['common'],
}

/** The room a file lies in, by its path from the project's folder; none for files that join rooms. */
export function roomOf(file: string): string | undefined {
  return Object.keys(rooms).find((room) => file.startsWith(`${room}/`))
}

export function mayImport(from: string, to: string): boolean {
  return from === to || (rooms[from]?.includes(to) ?? true)
}
