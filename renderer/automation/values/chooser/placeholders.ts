/** The values that the user has entered for placeholders. The key is a placeholder such as `@(index:int)`. */
export type PlaceholderValues = Record<string, string | number>

type LabelPart = { text: string } | { key: string; isNumber: boolean }

const takesNumber = (placeholder: string) => placeholder.split(':').at(-1)?.includes('int') === true

/**
 * Splits a label such as "Item @{index:int}" into texts and placeholders. An input field is displayed for
 * each placeholder.
 */
export const splitLabelAtPlaceholders = (label: string): LabelPart[] =>
  label
    .split(/@\{([^{}]*:[^{}]*)\}/)
    .map((part, index) => (index % 2 ? { key: `@(${part})`, isNumber: takesNumber(part) } : { text: part }))

/**
 * Creates a Python expression from a pattern such as `@{self:self}[@(index:int)]`. Users count from 1, but
 * Python counts from 0, so numbers are reduced by 1. In patterns that count backwards, numbers stay the same,
 * because the last entry is -1.
 */
export function createExpressionFromPattern(
  pattern: string,
  variableName: string,
  values: PlaceholderValues,
): string {
  const first = pattern.includes('-') ? 1 : 0
  return pattern
    .replace('@{self:self}', () => variableName)
    .replace(/@\([^()]*\)/g, (key) =>
      String(takesNumber(key) ? Number(values[key] ?? 1) - 1 + first : (values[key] ?? '')),
    )
}
