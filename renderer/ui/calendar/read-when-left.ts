import { t } from '@/foundation/i18n/i18n'
import { onPageEvent } from '@/foundation/page/event-bus'
import { message } from '@/foundation/page/feedback'
import { useCurrentElement, useEventListener } from '@vueuse/core'
import dayjs, { type Dayjs } from 'dayjs'
import { isEqual, omit } from 'es-toolkit'
import { computed, type Ref } from 'vue'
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

const TIME = '.ant-picker-time-panel-cell'
/** What gives a field another moment when it is clicked in the calendar: a day, now or today, a part of the time. */
const PICK = `.ant-picker-date-panel td:not(.ant-picker-cell-disabled), .ant-picker-now-btn,
  .ant-picker-today-btn:not(.ant-picker-today-btn-disabled), ${TIME}`

/**
 * The kit puts the former value back when its calendar is left without its own OK, and the click that leaves it
 * may be the one that saves. So what was changed is read once, as the field is left. `take` gets the value of each
 * text, or nothing where the field is to be empty.
 */
export function useReadWhenLeft(
  props: CalendarProps,
  value: Ref<unknown>,
  take: (values?: string[]) => void,
) {
  const notation = computed(() => {
    const usual = props.showTime ? 'YYYY-MM-DD HH:mm:ss' : 'YYYY-MM-DD'
    const kitProps = omit(props, ['onOpenChange', 'onUnusable'])
    return { ...kitProps, format: props.format ?? usual, valueFormat: props.valueFormat ?? usual }
  })
  /** For the kit: without a value, it would show the last one that it could read. Its types lack the null. */
  const binding = computed((): object => ({ ...notation.value, value: value.value || null }))
  const momentOf = (text: string) => typedMoment(text, notation.value.format)

  const field = useCurrentElement<HTMLElement>()
  const inputs = () => [...field.value.querySelectorAll('input')]
  const texts = () => inputs().map(({ value }) => value.trim())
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

  /** The kit hands over the last text that it could read, which need not be the one that is shown. */
  function choose(chosen: unknown): void {
    if (chosen) return read()
    settle()
    take()
  }

  function write(input: HTMLInputElement, text: string): void {
    if (text === input.value) return
    input.value = text
    input.dispatchEvent(new Event('input'))
  }

  /** The kit reads only its own format. */
  function spellOut(input: HTMLInputElement): void {
    write(input, momentOf(input.value)?.format(notation.value.format) ?? input.value)
  }

  function beforeKey({ key, target }: KeyboardEvent): void {
    if (key === 'Escape') settle()
    if (!['Enter', 'Tab'].includes(key) || !(target instanceof HTMLInputElement)) return
    spellOut(target)
    // Where Enter leads on to the other text of a period, the kit would put back what it could read last.
    const text = target.value
    field.value.addEventListener('keydown', () => known && write(target, text), { once: true })
  }
  useEventListener(field, 'keydown', beforeKey, { capture: true })

  /** Where what is picked goes; nowhere while the calendar is closed. */
  function current(): HTMLInputElement | undefined {
    if (!known) return undefined
    return inputs().find((input) => input.closest('.ant-picker-input-active')) ?? inputs()[0]
  }

  /** Not with the click: until the kit has a moment, its OK can't be clicked. */
  function beforePress({ target }: PointerEvent): void {
    const input = current()
    if (!input || !(target instanceof Element) || target === input || target.closest(PICK)) return
    if (field.value.contains(target) || target.closest('.ant-picker-dropdown')) spellOut(input)
  }
  useEventListener('pointerdown', beforePress, { capture: true })

  /** A pick goes on from what is typed. Not before the click: the calendar would move under the pointer. */
  function beforePick(event: MouseEvent): void {
    const input = current()
    const pick = event.target instanceof Element && event.target.closest<HTMLElement>(PICK)
    if (!input || !pick) return
    const { format, showTime, disabledDate } = notation.value
    const typed = momentOf(input.value)
    if (pick.matches(TIME)) {
      // Half a time may stand behind the day.
      const typedDay = momentOf(input.value.trim().split(' ', 1).join())
      const moments = [typed, typedDay, ...texts().map((text) => momentOf(text)?.startOf('day'))]
      const start = moments.find((moment) => moment && !disabledDate?.(moment)) ?? dayjs().startOf('day')
      write(input, start.format(format))
    } else if (!showTime || !pick.title) {
      // The kit takes it at once, and tells only of another than it has.
      const text = dayjs(pick.title || undefined).format(format)
      input.value = text
      // Over the same day, the kit puts back what was typed.
      setTimeout(() => known && write(input, text))
    } else {
      write(input, dayjs(`${pick.title} ${(typed ?? dayjs()).format('HH:mm:ss')}`).format(format))
      // The kit would give the day the time that it has kept.
      event.stopPropagation()
    }
  }
  useEventListener('click', beforePick, { capture: true })

  /** The kit would show the day under the pointer in the field, and what is typed would join it. */
  function passDay(event: MouseEvent): void {
    if (event.target instanceof Element && event.target.matches('.ant-picker-cell')) event.stopPropagation()
  }
  useEventListener('mouseenter', passDay, { capture: true })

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

  return { binding, choose, noteOpen }
}
