import { language } from '@/foundation/i18n/i18n'
import { isBrowserEnv, utilsManager } from '@/foundation/platform/platform'
import { watchEffect } from 'vue'

/**
 * Tells the shell the language of the main window, so that the tray and the shell's message boxes use it too.
 */
export function sendLanguageToShell(): void {
  if (!isBrowserEnv) watchEffect(() => void utilsManager.invoke('set-language', language.value))
}
