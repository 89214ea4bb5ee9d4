import { language } from '@/foundation/i18n/i18n'
import { isBrowserEnv, utilsManager } from '@/foundation/platform/platform'
import { watchEffect } from 'vue'

/** The tray and the shell's boxes speak the language of the main window. */
export function shareLanguageWithShell(): void {
  if (!isBrowserEnv) watchEffect(() => void utilsManager.invoke('set-language', language.value))
}
