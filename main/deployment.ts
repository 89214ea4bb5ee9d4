/**
 * Addresses of the console and of the update server. These are placeholders: set
 * the real ones before a release.
 */
export const CONSOLE_ORIGIN = 'https://console.quorvix.example'
export const DOWNLOAD_FEED = 'https://download.quorvix.example/download/'

/** Windows uses this id to connect the client's windows with the shortcut that the installer has created. */
export const APP_ID = 'com.quorvix.client'
