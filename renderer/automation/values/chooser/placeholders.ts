/** What the user has entered, by the placeholder as a pattern writes it: `@(index:int)`. */
export type PlaceholderValues = Record<string, string | number>

type LabelPart = { text: string } | { key: string; isNumber: boolean }

const takesNumber = (placeholder: string) => placeholder.split(':').at(-1)?.includes('int') === true

/** A function's label as its texts and the inputs between them. */
export const cutLabel = (label: string): LabelPart[] =>
  label
    .split(/@\{([^{}]*:[^{}]*)\}/)
    .map((part, index) => (index % 2 ? { key: `@(${part})`, isNumber: takesNumber(part) } : { text: part }))

/** People count from 1 and Python from 0, but from -1 where a pattern counts backwards. */
export function fillPattern(pattern: string, name: string, values: PlaceholderValues): string {
  const first = pattern.includes('-') ? 1 : 0
  return pattern
    .replace('@{self:self}', () => name)
    .replace(/@\([^()]*\)/g, (key) =>
      String(takesNumber(key) ? Number(values[key] ?? 1) - 1 + first : (values[key] ?? '')),
    )
}
