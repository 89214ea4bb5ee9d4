/**
 * Addresses of the remote server, which stores accounts and robots, and of the server that offers new
 * versions of the client. These are placeholders: set the real addresses before a release.
 */
export const CONSOLE_ORIGIN = 'https://console.quorvix.example'
export const DOWNLOAD_FEED = 'https://download.quorvix.example/download/'

/**
 * By this id, Windows recognises that the client's windows belong to the shortcut that the installer has
 * created. The taskbar then shows them together.
 */
export const APP_ID = 'com.quorvix.client'
