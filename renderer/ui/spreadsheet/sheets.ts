import type { Language } from '@common/app'

/** The letters over a spreadsheet's column, counted from 1. */
export function columnLetter(column: number): string {
  let letters = ''
  for (let rest = column; rest > 0; rest = Math.floor((rest - 1) / 26)) {
    letters = String.fromCharCode(65 + ((rest - 1) % 26)) + letters
  }
  return letters
}

/** A name for a new sheet that no other sheet has. */
export function nextSheetName(names: readonly string[], language: Language = 'zh-CN'): string {
  const base = language === 'zh-CN' ? '数据表格' : 'DataSheet'
  let number = 1
  while (names.includes(`${base}${number}`)) number++
  return `${base}${number}`
}
