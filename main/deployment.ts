/** The services of this deployment; a release names its own. */
export const CONSOLE_ORIGIN = 'https://console.quorvix.example'
export const DOWNLOAD_FEED = 'https://download.quorvix.example/download/'
