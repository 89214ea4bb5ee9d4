import { session } from 'electron'
import { isOwnPage } from './own-pages'

const NEEDED = [
  // Copying and pasting in the editors.
  'clipboard-read',
  'clipboard-sanitized-write',
  // The button of a video.
  'fullscreen',
  // The engine's service on this machine, and models in the office's network. Older versions have one name for both.
  'loopback-network',
  'local-network',
  'local-network-access',
]

export function restrictPermissions(): void {
  const { defaultSession } = session
  defaultSession.setPermissionRequestHandler((contents, permission, callback) =>
    callback(NEEDED.includes(permission) && isOwnPage(contents.getURL())),
  )
  defaultSession.setPermissionCheckHandler(
    (_contents, permission, origin) => NEEDED.includes(permission) && isOwnPage(origin),
  )
}
