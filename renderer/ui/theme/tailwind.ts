import plugin from 'tailwindcss/plugin'
import { tokens, type TokenTable } from './tokens.ts'

const unitless = /^(LineHeight|Motion|Opacity|ZIndex|SizeStep)/

/** Converts `FontSizeHeading1` to `font-size-heading-1`. */
function propertyName(key: string): string {
  return key.replace(/(?<=[a-z\d])(?=[A-Z])|(?<=[a-z])(?=\d)/g, '-').toLowerCase()
}

function customProperties(table: TokenTable): Record<string, string> {
  return Object.fromEntries(
    Object.entries(table).map(([key, value]) => [
      `--${propertyName(key)}`,
      typeof value === 'number' && !unitless.test(key) ? `${value}px` : String(value),
    ]),
  )
}

const colors = Object.fromEntries(
  Object.keys(tokens.light)
    .filter((key) => key.startsWith('Color'))
    .map(propertyName)
    .map((name) => [name.replace('color-', ''), `var(--${name})`]),
)

/** Defines a CSS variable for each design token, and Tailwind classes for each colour. */
export default plugin(
  ({ addBase }) =>
    addBase({ ':root': customProperties(tokens.light), ':root.dark': customProperties(tokens.dark) }),
  { theme: { extend: { colors } } },
)
