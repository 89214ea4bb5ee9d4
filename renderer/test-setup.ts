import { config } from 'vitest-browser-vue'
import { i18next_default, setUpLanguages } from '@/foundation/i18n/i18n'
import './ui/styles.css'

// An earlier test file may have stored the engine's port or a signed-in user. Delete these values.
localStorage.clear()
sessionStorage.clear()

// Vue components in tests get the same styles as on a real page, and English labels.
localStorage.setItem('i18nextLng', 'en-US')
await setUpLanguages()
config.global.plugins = [i18next_default]
