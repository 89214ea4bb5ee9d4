import { InputNumber as AntInputNumber } from 'ant-design-vue'

/**
 * Converts a typed number to plain digits: `1,000` becomes `1000`, and the full-width digit `９` becomes `9`.
 * For a time such as `9:30`, the result is the hour `9`. Ant Design Vue would read `930`.
 */
export function normalizeTypedNumber(text: string): string {
  const plain = text.normalize('NFKC').trim().replaceAll('。', '.')
  const joined = plain.replace(/(?<=\d)[\s,](?=\d{3}(?!\d))/g, '')
  return /^-?\d*\.?\d+/.exec(joined)?.[0] ?? joined
}

/** The number field of Ant Design Vue with one addition: the user can also type numbers such as `1,000`. */
export const InputNumber = Object.assign({}, AntInputNumber, {
  props: { ...AntInputNumber.props, parser: { type: Function, default: normalizeTypedNumber } },
})
