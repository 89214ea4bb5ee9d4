/** The application's own icon, as a path from the page. */
export const appIcon = '/icons/icon.png'
