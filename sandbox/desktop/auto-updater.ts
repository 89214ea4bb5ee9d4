import { EventEmitter } from 'node:events'

/** The update client tells the application through it that the installer is about to start. */
export const autoUpdater = new EventEmitter()
