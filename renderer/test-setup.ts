import { config } from 'vitest-browser-vue'
import { i18next_default, setUpLanguages } from '@/foundation/i18n/i18n'
import './ui/styles.css'

// The file before may have left its own engine's port, or its user.
localStorage.clear()
sessionStorage.clear()

// Components are tested with the texts and the styles that a page gives them, in English.
localStorage.setItem('i18nextLng', 'en-US')
await setUpLanguages()
config.global.plugins = [i18next_default]
