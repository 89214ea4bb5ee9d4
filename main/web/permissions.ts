import { session } from 'electron'
import { isClientPage } from './own-pages'

const NEEDED = [
  // Permissions to copy and paste in the editors.
  'clipboard-read',
  'clipboard-sanitized-write',
  // Permission for the full-screen button of videos.
  'fullscreen',
  // Permissions for requests to the engine's local server, and to language models in the local network. Older
  // versions of Electron use the last name for both.
  'loopback-network',
  'local-network',
  'local-network-access',
]

export function restrictPagePermissions(): void {
  const { defaultSession } = session
  defaultSession.setPermissionRequestHandler((contents, permission, callback) =>
    callback(NEEDED.includes(permission) && isClientPage(contents.getURL())),
  )
  defaultSession.setPermissionCheckHandler(
    (_contents, permission, origin) => NEEDED.includes(permission) && isClientPage(origin),
  )
}
