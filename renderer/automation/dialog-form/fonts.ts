import type { CSSProperties } from 'vue'
import type { BilingualText } from '@/foundation/i18n/i18n'

export const defaultFont = 'msyh'

export const fontFamilyStyles: Record<string, { label: string | BilingualText; families: string[] }> = {
  msyh: { label: { 'zh-CN': '微软雅黑', 'en-US': 'Microsoft YaHei' }, families: ['msyh', '微软雅黑'] },
  simsun: { label: { 'zh-CN': '宋体', 'en-US': 'SimSun' }, families: ['simsun', '宋体'] },
  simhei: { label: { 'zh-CN': '黑体', 'en-US': 'SimHei' }, families: ['simhei', '黑体'] },
  simfang: { label: { 'zh-CN': '仿宋', 'en-US': 'FangSong' }, families: ['simfang', '仿宋'] },
  times: { label: 'Times New Roman', families: ['times', 'Times New Roman'] },
  KaiTi: { label: { 'zh-CN': '楷体', 'en-US': 'KaiTi' }, families: ['KaiTi', '楷体'] },
  LiShu: { label: { 'zh-CN': '隶书', 'en-US': 'LiSu' }, families: ['LiShu', '隶书'] },
  NSimSun: { label: { 'zh-CN': '新宋体', 'en-US': 'NSimSun' }, families: ['NSimSun', '新宋体'] },
  YouYuan: { label: { 'zh-CN': '幼圆', 'en-US': 'YouYuan' }, families: ['YouYuan', '幼圆'] },
  Arial: { label: 'Arial', families: ['Arial', 'Helvetica Neue', 'Helvetica'] },
  MicrosoftJhengHei: { label: 'Microsoft JhengHei', families: ['Microsoft JhengHei', '微軟正黑體'] },
  Calibri: { label: 'Calibri', families: ['Calibri', 'Helvetica Neue', 'Helvetica', 'Arial'] },
}

const fontStyleStyles: Record<string, CSSProperties> = {
  bold: { fontWeight: 'bold' },
  italic: { fontStyle: 'italic' },
  underline: { textDecoration: 'underline' },
}

export interface Font {
  fontFamily?: string
  /** The font size in pixels. */
  fontSize?: number
  fontStyle?: string[]
}

export function toFontStyle({ fontFamily = defaultFont, fontSize, fontStyle = [] }: Font): CSSProperties {
  const families = fontFamilyStyles[fontFamily]?.families?.map((family) => `"${family}"`)
  return Object.assign(
    { fontFamily: families && [...families, 'sans-serif'].join(', '), fontSize: fontSize && `${fontSize}px` },
    ...fontStyle.map((style) => fontStyleStyles[style]),
  )
}
