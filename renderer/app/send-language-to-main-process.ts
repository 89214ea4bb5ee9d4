import { language } from '@/foundation/i18n/i18n'
import { isBrowserEnv, utilsManager } from '@/foundation/platform/platform'
import { watchEffect } from 'vue'

/**
 * Sends the language of the main window to Electron's main process, which uses it for the tray menu and for
 * message boxes.
 */
export function sendLanguageToMainProcess(): void {
  if (!isBrowserEnv) watchEffect(() => void utilsManager.invoke('set-language', language.value))
}
