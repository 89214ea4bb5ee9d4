import { theme as antTheme, type ConfigProviderProps } from 'ant-design-vue'
import { tokens, type TokenTable } from './tokens'

type ThemeConfig = NonNullable<ConfigProviderProps['theme']>
type AntTokens = { [Key in keyof TokenTable as Uncapitalize<Key>]: TokenTable[Key] }

const borderless = { lineWidth: 0 }
const invisibleBorder = {
  colorBorder: 'transparent',
  colorPrimaryHover: 'transparent',
  controlOutlineWidth: 0,
}

function toAntTokens(table: TokenTable): AntTokens {
  const entries = Object.entries(table).map(([key, value]) => [
    key.charAt(0).toLowerCase() + key.slice(1),
    value,
  ])
  return Object.fromEntries(entries)
}

/**
 * Returns the theme for Ant Design Vue: the design tokens, and fields with a background colour instead of a
 * border.
 */
export function getThemeConfig(theme: string) {
  const isLight = theme === 'light'
  const table = isLight ? tokens.light : tokens.dark
  const token = toAntTokens(table)
  const colorBgContainer = token.colorFillContainer
  const colorText = isLight ? 'rgba(0,0,0,0.65)' : 'rgba(255,255,255,0.65)'
  // A placeholder must be readable, but paler than a typed text.
  const colorTextPlaceholder = isLight ? 'rgba(0,0,0,0.56)' : 'rgba(255,255,255,0.56)'
  const field = { ...borderless, colorBgContainer, colorTextPlaceholder }
  const readableError = isLight ? token.red7 : token.red8
  const emptyText = { colorTextDisabled: token.colorTextSecondary }
  return {
    token,
    // Keep the primary colour as it is. Ant Design Vue would calculate it again, and lose its transparency in
    // the dark theme.
    algorithm: (seed) => ({ ...antTheme.defaultAlgorithm(seed), colorPrimary: token.colorPrimary }),
    components: {
      Input: { ...field, ...invisibleBorder, colorText },
      InputNumber: field,
      Select: { ...field, ...invisibleBorder },
      DatePicker: { ...field, colorLink: token.colorPrimary },
      Empty: emptyText,
      Table: emptyText,
      // Use colours with more contrast for the text of tags. By default, it has the colour of the status
      // icons, which is hard to read.
      Tag: {
        colorSuccess: token.green8,
        colorWarning: token.gold9,
        colorError: readableError,
        colorInfo: token.blue7,
      },
      Form: { colorTextHeading: colorText, fontSize: 12, colorError: readableError },
      Segmented: {
        colorBgLayout: isLight ? '#f3f3f7' : 'rgba(255,255,255,0.04)',
        colorBgElevated: isLight ? '#ffffff' : 'rgba(255,255,255,0.12)',
      },
    },
  } satisfies ThemeConfig
}
