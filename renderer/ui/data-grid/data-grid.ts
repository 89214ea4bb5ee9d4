import { language } from '@/foundation/i18n/i18n'
import { watch } from 'vue'
import { VxeUI } from 'vxe-table'
import enUS from 'vxe-table/es/locale/lang/en-US'
import 'vxe-table/es/style.css'
import { useColorTheme } from '../theme/color-theme'
import './data-grid.css'

// Set the language and the theme of all data grids in the page. This happens here and not when the page
// starts, so that pages without a data grid don't load the library `vxe-table`.
VxeUI.setI18n('en-US', enUS)
watch(language, (code) => VxeUI.setLanguage(code), { immediate: true })
watch(useColorTheme().colorTheme, (theme) => VxeUI.setTheme(theme), { immediate: true })

export * from 'vxe-table'
