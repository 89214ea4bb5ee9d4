import type { CSSProperties } from 'vue'

export const defaultFont = 'msyh'

export const fontFamilyStyles: Record<string, { label: string; families: string[] }> = {
  msyh: { label: '微软雅黑', families: ['msyh', '微软雅黑'] },
  simsun: { label: '宋体', families: ['simsun', '宋体'] },
  simhei: { label: '黑体', families: ['simhei', '黑体'] },
  simfang: { label: '仿宋', families: ['simfang', '仿宋'] },
  times: { label: 'Times New Roman', families: ['times', 'Times New Roman'] },
  KaiTi: { label: '楷体', families: ['KaiTi', '楷体'] },
  LiShu: { label: '隶书', families: ['LiShu', '隶书'] },
  NSimSun: { label: '新宋体', families: ['NSimSun', '新宋体'] },
  YouYuan: { label: '幼圆', families: ['YouYuan', '幼圆'] },
  Arial: { label: 'Arial', families: ['Arial', 'Helvetica Neue', 'Helvetica'] },
  MicrosoftJhengHei: { label: 'Microsoft JhengHei', families: ['Microsoft JhengHei', '微軟正黑體'] },
  Calibri: { label: 'Calibri', families: ['Calibri', 'Helvetica Neue', 'Helvetica', 'Arial'] },
}

export const fontStyleStyles: Record<string, CSSProperties> = {
  bold: { fontWeight: 'bold' },
  italic: { fontStyle: 'italic' },
  underline: { textDecoration: 'underline' },
}

export interface Font {
  fontFamily?: string
  /** In pixels. */
  fontSize?: number
  fontStyle?: string[]
}

export function fontCss({ fontFamily = defaultFont, fontSize, fontStyle = [] }: Font): CSSProperties {
  const families = fontFamilyStyles[fontFamily]?.families?.map((family) => `"${family}"`)
  return Object.assign(
    { fontFamily: families && [...families, 'sans-serif'].join(', '), fontSize: fontSize && `${fontSize}px` },
    ...fontStyle.map((style) => fontStyleStyles[style]),
  )
}
