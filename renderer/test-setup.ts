import { config } from 'vitest-browser-vue'
import { i18next_default, setUpLanguages } from '@/foundation/i18n/i18n'
import './ui/styles.css'

// Delete the engine port and the user that an earlier test file may have stored.
localStorage.clear()
sessionStorage.clear()

// Give components in tests the same labels and styles as on a real page, in English.
localStorage.setItem('i18nextLng', 'en-US')
await setUpLanguages()
config.global.plugins = [i18next_default]
