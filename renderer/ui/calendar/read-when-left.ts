import { t } from '@/foundation/i18n/i18n'
import { onPageEvent } from '@/foundation/page/event-bus'
import { message } from '@/foundation/page/feedback'
import { useCurrentElement, useEventListener } from '@vueuse/core'
import dayjs, { type Dayjs } from 'dayjs'
import { isEqual, omit } from 'es-toolkit'
import { computed } from 'vue'
import { typedMoment } from './typed-moment'

export interface CalendarProps {
  /** How the field shows a moment. */
  format?: string
  /** How its value is written. */
  valueFormat?: string
  showTime?: boolean | object
  disabledDate?: (day: Dayjs) => boolean
  allowClear?: boolean
  onOpenChange?: (isOpen: boolean) => void
  /** Is told in place of the user why the field was emptied, and of nothing once it is entered again. */
  onUnusable?: (problem?: string) => void
}

/**
 * The kit puts the former value back when its calendar is left without its own OK, and the click that leaves it
 * may be the one that saves. So what was changed is read once, as the field is left. `take` gets the value of each
 * text, or nothing where the field is to be empty.
 */
export function useReadWhenLeft(props: CalendarProps, take: (values?: string[]) => void) {
  const notation = computed(() => {
    const usual = props.showTime ? 'YYYY-MM-DD HH:mm:ss' : 'YYYY-MM-DD'
    const kitProps = omit(props, ['onOpenChange', 'onUnusable'])
    return { ...kitProps, format: props.format ?? usual, valueFormat: props.valueFormat ?? usual }
  })
  const momentOf = (text: string) => typedMoment(text, notation.value.format)

  const field = useCurrentElement<HTMLElement>()
  const texts = () => [...field.value.querySelectorAll('input')].map(({ value }) => value.trim())
  /** What needs no reading. There is none while the calendar is closed. */
  let known: string[] | undefined

  function read(): void {
    const shown = texts()
    if (!known || isEqual(shown, known)) return
    known = shown
    const moments = shown.map(momentOf)
    const { format, valueFormat, disabledDate, allowClear } = notation.value
    const areDates = moments.every((moment) => moment !== undefined)
    const isBarred =
      areDates && (moments.some((moment) => disabledDate?.(moment)) || !!moments[0]?.isAfter(moments.at(-1)))
    if (areDates && !isBarred) return take(moments.map((moment) => moment.format(valueFormat)))

    if (allowClear) take()
    const text = shown.filter(Boolean).join(' ~ ')
    if (!text) return
    const example = shown.map(() => dayjs().format(format)).join(' ~ ')
    const tell = props.onUnusable ?? message.warning
    tell(t(isBarred ? 'validation.barredDate' : 'validation.unusableDate', { text, example }))
  }

  function noteOpen(isOpen: boolean): void {
    if (isOpen) props.onUnusable?.()
    else read()
    known = isOpen ? texts() : undefined
    props.onOpenChange?.(isOpen)
  }

  function settle(): void {
    if (known) known = texts()
  }

  function choose(chosen: unknown): void {
    settle()
    take(chosen ? [chosen].flat().map(String) : undefined)
  }

  function beforeKey({ key, target }: KeyboardEvent): void {
    if (key === 'Escape') settle()
    if (key === 'Enter' && target instanceof HTMLInputElement) spellOut(target)
  }
  useEventListener(field, 'keydown', beforeKey, { capture: true })

  /** The kit would show the day under the pointer in the field, and what is typed would join it. */
  function passDay(event: MouseEvent): void {
    if (event.target instanceof Element && event.target.matches('.ant-picker-cell')) event.stopPropagation()
  }
  useEventListener('mouseenter', passDay, { capture: true })

  /** The kit reads only its own format. */
  function spellOut(input: HTMLInputElement): void {
    const text = momentOf(input.value)?.format(notation.value.format)
    if (!text || text === input.value) return
    input.value = text
    input.dispatchEvent(new Event('input'))
  }

  /** The kit takes a step between the two texts of a period for a way out. */
  function stepInside(event: FocusEvent): void {
    const next = event.relatedTarget
    if (next instanceof Node && field.value.contains(next)) event.stopPropagation()
  }
  useEventListener(field, 'blur', stepInside, { capture: true })

  // A save by the keyboard, for one, leaves the calendar open. Half a moment is still being typed.
  onPageEvent('hand-over-typing', () => {
    if (!texts().join('') || texts().every(momentOf)) read()
  })

  return { notation, choose, noteOpen }
}
