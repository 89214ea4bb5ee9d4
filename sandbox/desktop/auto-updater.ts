import { EventEmitter } from 'node:events'

/** The update library emits the event `before-quit-for-update` here, just before it starts the installer. */
export const autoUpdater = new EventEmitter()
