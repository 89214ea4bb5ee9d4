/** The services of this deployment; a release names its own. */
export const CONSOLE_ORIGIN = 'https://console.quorvix.example'
export const DOWNLOAD_FEED = 'https://download.quorvix.example/download/'

/** By it Windows knows that a window belongs to the client that the installer has put there. */
export const APP_ID = 'com.quorvix.client'
