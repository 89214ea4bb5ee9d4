import { UniverSheetsCorePreset } from '@univerjs/preset-sheets-core'
import sheetsEnUS from '@univerjs/preset-sheets-core/locales/en-US'
import sheetsZhCN from '@univerjs/preset-sheets-core/locales/zh-CN'
import '@univerjs/preset-sheets-core/lib/index.css'
import { UniverSheetsFindReplacePreset } from '@univerjs/preset-sheets-find-replace'
import findEnUS from '@univerjs/preset-sheets-find-replace/locales/en-US'
import findZhCN from '@univerjs/preset-sheets-find-replace/locales/zh-CN'
import '@univerjs/preset-sheets-find-replace/lib/index.css'
import { createUniver, defaultTheme, LocaleType, LogLevel, mergeLocales } from '@univerjs/presets'
import { theme as antTheme } from 'ant-design-vue'
import type { SheetLocale } from './workbook'

interface EngineOptions {
  container: HTMLElement
  readonly: boolean
  darkMode: boolean
  locale: SheetLocale
  primaryColor: string
}

const shadeNames = [50, 100, 200, 300, 400, 500, 600, 700, 800, 900] as const

export function createUniverTheme(primaryColor: string, isDark: boolean): typeof defaultTheme {
  // Ant Design Vue calculates ten shades for each palette colour. To get the shades of the primary colour,
  // pass it as the palette colour `purple`.
  const { defaultAlgorithm, defaultSeed } = antTheme
  const shades = new Map(Object.entries(defaultAlgorithm({ ...defaultSeed, purple: primaryColor })))
  const primary = shadeNames.map((name, index) => [name, shades.get(`purple-${index + 1}`)])
  const theme = { ...defaultTheme, primary: Object.fromEntries(primary) }
  if (!isDark) return theme
  // In dark mode, the spreadsheet library Univer inverts all colours. Without these two changes, the grid and
  // the selection would hardly be visible.
  const gray = { ...theme.gray, 200: theme.gray[300] }
  return { ...theme, gray, primary: { ...theme.primary, 600: shades.get('purple-9') } }
}

export function createSpreadsheet({ container, readonly, darkMode, locale, primaryColor }: EngineOptions) {
  return createUniver({
    logLevel: LogLevel.WARN,
    theme: createUniverTheme(primaryColor, darkMode),
    darkMode,
    locale: locale === 'enUS' ? LocaleType.EN_US : LocaleType.ZH_CN,
    locales: {
      [LocaleType.ZH_CN]: mergeLocales(sheetsZhCN, findZhCN),
      [LocaleType.EN_US]: mergeLocales(sheetsEnUS, findEnUS),
    },
    presets: [
      UniverSheetsCorePreset({
        container,
        header: false,
        toolbar: false,
        formulaBar: false,
        footer: false,
        contextMenu: !readonly,
        sheets: {
          // Hide the mark that Univer displays in cells whose text looks like a number, such as 0571.
          disableForceStringMark: true,
          // Keep the cursor in the first row if the user presses the Up key there. By default, the cursor
          // would move to the last row, far below the data.
          allowArrowKeyWrapOnSheetBoundary: false,
        },
      }),
      UniverSheetsFindReplacePreset(),
    ],
  })
}

export type Spreadsheet = ReturnType<typeof createSpreadsheet>
