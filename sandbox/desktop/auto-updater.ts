import { EventEmitter } from 'node:events'

/**
 * The update library emits the event `before-quit-for-update` on this object, just before it starts the
 * installer of the new version.
 */
export const autoUpdater = new EventEmitter()
