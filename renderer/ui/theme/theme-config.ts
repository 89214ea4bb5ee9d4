import { theme as kitTheme, type ConfigProviderProps } from 'ant-design-vue'
import { tokens, type TokenTable } from './tokens'

type ThemeConfig = NonNullable<ConfigProviderProps['theme']>
type KitTokens = { [Key in keyof TokenTable as Uncapitalize<Key>]: TokenTable[Key] }

const borderless = { lineWidth: 0 }
const invisibleBorder = {
  colorBorder: 'transparent',
  colorPrimaryHover: 'transparent',
  controlOutlineWidth: 0,
}

function kitTokens(table: TokenTable): KitTokens {
  const entries = Object.entries(table).map(([key, value]) => [
    key.charAt(0).toLowerCase() + key.slice(1),
    value,
  ])
  return Object.fromEntries(entries)
}

/** The component kit's theme: the tokens under the kit's names, and fields without borders on the fill colour. */
export function getThemeConfig(theme: string) {
  const isLight = theme === 'light'
  const table = isLight ? tokens.light : tokens.dark
  const token = kitTokens(table)
  const colorBgContainer = token.colorFillContainer
  const colorText = isLight ? 'rgba(0,0,0,0.65)' : 'rgba(255,255,255,0.65)'
  // To be read, yet paler than what was typed.
  const colorTextPlaceholder = isLight ? 'rgba(0,0,0,0.56)' : 'rgba(255,255,255,0.56)'
  const field = { ...borderless, colorBgContainer, colorTextPlaceholder }
  const readableError = isLight ? token.red7 : token.red8
  const emptyText = { colorTextDisabled: token.colorTextSecondary }
  return {
    token,
    // The kit would derive the violet once more and lose that it is translucent in the dark theme.
    algorithm: (seed) => ({ ...kitTheme.defaultAlgorithm(seed), colorPrimary: token.colorPrimary }),
    components: {
      Input: { ...field, ...invisibleBorder, colorText },
      InputNumber: field,
      Select: { ...field, ...invisibleBorder },
      DatePicker: { ...field, colorLink: token.colorPrimary },
      Empty: emptyText,
      Table: emptyText,
      // The kit would write in the colours of its marks, which are too pale to be read.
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
