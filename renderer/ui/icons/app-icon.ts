/** Address of the application icon. */
export const appIcon = '/icons/icon.png'
