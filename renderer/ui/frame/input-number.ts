import { InputNumber as KitInputNumber } from 'ant-design-vue'

/** As people write numbers: 1,000, ９, or 9:30 for an hour, which the kit would take for 930. */
export function typedNumber(text: string): string {
  const plain = text.normalize('NFKC').trim().replaceAll('。', '.')
  const joined = plain.replace(/(?<=\d)[\s,](?=\d{3}(?!\d))/g, '')
  return /^-?\d*\.?\d+/.exec(joined)?.[0] ?? joined
}

/** The kit's field for numbers. */
export const InputNumber = Object.assign({}, KitInputNumber, {
  props: { ...KitInputNumber.props, parser: { type: Function, default: typedNumber } },
})
