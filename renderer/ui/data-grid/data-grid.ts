import { language } from '@/foundation/i18n/i18n'
import { watch } from 'vue'
import { VxeUI } from 'vxe-table'
import enUS from 'vxe-table/es/locale/lang/en-US'
import 'vxe-table/es/style.css'
import { useColorTheme } from '../theme/color-theme'
import './data-grid.css'

// The grid keeps its theme and language for the whole page. It is set up here, with its first use, so that
// pages without a grid don't load one.
VxeUI.setI18n('en-US', enUS)
watch(language, (code) => VxeUI.setLanguage(code), { immediate: true })
watch(useColorTheme().colorTheme, (theme) => VxeUI.setTheme(theme), { immediate: true })

export * from 'vxe-table'
