import type { Language } from '@common/app'

/** Returns the letters of a spreadsheet column: "A" for column 1, "AA" for column 27. */
export function columnLetter(column: number): string {
  let letters = ''
  for (let rest = column; rest > 0; rest = Math.floor((rest - 1) / 26)) {
    letters = String.fromCharCode(65 + ((rest - 1) % 26)) + letters
  }
  return letters
}

/** Returns a name for a new sheet that differs from the names of the existing sheets. */
export function nextSheetName(names: readonly string[], language: Language = 'zh-CN'): string {
  const base = language === 'zh-CN' ? '数据表格' : 'DataSheet'
  let number = 1
  while (names.includes(`${base}${number}`)) number++
  return `${base}${number}`
}
