// Keeps a typed date when the user leaves the calendar, whereas Ant Design Vue discards the date unless the
// user clicks "OK". The date may also be typed in another format than that of the field.
import { t } from '@/foundation/i18n/i18n'
import { onPageEvent } from '@/foundation/page/event-bus'
import { message } from '@/foundation/page/feedback'
import { useCurrentElement, useEventListener } from '@vueuse/core'
import dayjs, { type Dayjs } from 'dayjs'
import { isEqual, omit } from 'es-toolkit'
import { computed, type Ref } from 'vue'
import { parseTypedDate } from '../calendar/parse-typed-date'

export interface DateFieldProps {
  /** How the field displays a date, such as `YYYY-MM-DD`. */
  format?: string
  /** How a date is written in the field's `value`. */
  valueFormat?: string
  showTime?: boolean | object
  disabledDate?: (day: Dayjs) => boolean
  allowClear?: boolean
  onOpenChange?: (isOpen: boolean) => void
  /**
   * Called with an error message if the typed text can't be used as a date. Without this function, the user
   * sees the message as a warning. When the calendar opens again, the function is called without a message,
   * so that the parent can remove the error.
   */
  onUnusable?: (problem?: string) => void
}

const TIME_CELL = '.ant-picker-time-panel-cell'
/**
 * The parts of the calendar that select another date when clicked: a day, "Now", "Today", or a part of the
 * time.
 */
const SELECTABLE_PARTS = `.ant-picker-date-panel td:not(.ant-picker-cell-disabled), .ant-picker-now-btn,
  .ant-picker-today-btn:not(.ant-picker-today-btn-disabled), ${TIME_CELL}`

/**
 * Connects a date field or date range of Ant Design Vue with `value`. When the calendar closes, `setValue`
 * receives the date of each input, or undefined if the field is to be emptied. This happens before the click
 * that closed the calendar takes effect, so a click on "Save" already stores the new date.
 */
export function useTypedDates(
  props: DateFieldProps,
  value: Ref<unknown>,
  setValue: (values?: string[]) => void,
) {
  const fieldOptions = computed(() => {
    const usual = props.showTime ? 'YYYY-MM-DD HH:mm:ss' : 'YYYY-MM-DD'
    const antProps = omit(props, ['onOpenChange', 'onUnusable'])
    return { ...antProps, format: props.format ?? usual, valueFormat: props.valueFormat ?? usual }
  })
  /**
   * The props for the field of Ant Design Vue. An empty value must be passed as null, because the field would
   * otherwise show its last valid date. The library's types don't allow null, hence the return type `object`.
   */
  const binding = computed((): object => ({ ...fieldOptions.value, value: value.value || null }))
  const parseText = (text: string) => parseTypedDate(text, fieldOptions.value.format)

  const field = useCurrentElement<HTMLElement>()
  const inputs = () => [...field.value.querySelectorAll('input')]
  const texts = () => inputs().map(({ value }) => value.trim())
  /** The texts of the inputs when they were last read. Undefined while the calendar is closed. */
  let lastTexts: string[] | undefined

  function read(): void {
    const newTexts = texts()
    if (!lastTexts || isEqual(newTexts, lastTexts)) return
    lastTexts = newTexts
    const moments = newTexts.map(parseText)
    const { format, valueFormat, disabledDate, allowClear } = fieldOptions.value
    const areAllDates = moments.every((moment) => moment !== undefined)
    const isForbidden =
      areAllDates &&
      (moments.some((moment) => disabledDate?.(moment)) || !!moments[0]?.isAfter(moments.at(-1)))
    if (areAllDates && !isForbidden) return setValue(moments.map((moment) => moment.format(valueFormat)))

    if (allowClear) setValue()
    const text = newTexts.filter(Boolean).join(' ~ ')
    if (!text) return
    const example = newTexts.map(() => dayjs().format(format)).join(' ~ ')
    const report = props.onUnusable ?? message.warning
    report(t(isForbidden ? 'validation.barredDate' : 'validation.unusableDate', { text, example }))
  }

  function handleOpenChange(isOpen: boolean): void {
    if (isOpen) props.onUnusable?.()
    else read()
    lastTexts = isOpen ? texts() : undefined
    props.onOpenChange?.(isOpen)
  }

  function markAsRead(): void {
    if (lastTexts) lastTexts = texts()
  }

  /**
   * Handles a new value from Ant Design Vue. This value can be older than the visible text, so the visible
   * text is read instead.
   */
  function choose(chosen: unknown): void {
    if (chosen) return read()
    markAsRead()
    setValue()
  }

  function setText(input: HTMLInputElement, text: string): void {
    if (text === input.value) return
    input.value = text
    input.dispatchEvent(new Event('input'))
  }

  /** Rewrites a typed date in the format of the field, the only one that Ant Design Vue can read. */
  function rewriteInFieldFormat(input: HTMLInputElement): void {
    setText(input, parseText(input.value)?.format(fieldOptions.value.format) ?? input.value)
  }

  function prepareKey({ key, target }: KeyboardEvent): void {
    if (key === 'Escape') markAsRead()
    if (!['Enter', 'Tab'].includes(key) || !(target instanceof HTMLInputElement)) return
    rewriteInFieldFormat(target)
    // If Enter leads to the second input of a date range, Ant Design Vue restores the last text that it could
    // read. So write the typed text again afterwards.
    const text = target.value
    field.value.addEventListener('keydown', () => lastTexts && setText(target, text), { once: true })
  }
  useEventListener(field, 'keydown', prepareKey, { capture: true })

  /**
   * Returns the input that receives a date clicked in the calendar, or undefined while the calendar is
   * closed.
   */
  function activeInput(): HTMLInputElement | undefined {
    if (!lastTexts) return undefined
    return inputs().find((input) => input.closest('.ant-picker-input-active')) ?? inputs()[0]
  }

  /**
   * Gives Ant Design Vue the typed date before a click in the calendar. The click itself would be too late:
   * the calendar's "OK" button is disabled until there is a date.
   */
  function prepareCalendarClick({ target }: PointerEvent): void {
    const input = activeInput()
    if (!input || !(target instanceof Element) || target === input || target.closest(SELECTABLE_PARTS)) return
    if (field.value.contains(target) || target.closest('.ant-picker-dropdown')) rewriteInFieldFormat(input)
  }
  useEventListener('pointerdown', prepareCalendarClick, { capture: true })

  /**
   * Combines a clicked day or time with the typed text. This happens at the click and not as soon as the
   * mouse button is pressed: the calendar follows the text, and another day could then be under the pointer.
   */
  function combineWithClickedPart(event: MouseEvent): void {
    const input = activeInput()
    const clickedPart = event.target instanceof Element && event.target.closest<HTMLElement>(SELECTABLE_PARTS)
    if (!input || !clickedPart) return
    const { format, showTime, disabledDate } = fieldOptions.value
    const typed = parseText(input.value)
    if (clickedPart.matches(TIME_CELL)) {
      // The text may consist of a complete day and an incomplete time.
      const typedDay = parseText(input.value.trim().split(' ', 1).join())
      const moments = [typed, typedDay, ...texts().map((text) => parseText(text)?.startOf('day'))]
      const start = moments.find((moment) => moment && !disabledDate?.(moment)) ?? dayjs().startOf('day')
      setText(input, start.format(format))
    } else if (!showTime || !clickedPart.title) {
      // Don't trigger an `input` event here. Otherwise, Ant Design Vue would already know the new day, and
      // not report the click as a change.
      const text = dayjs(clickedPart.title || undefined).format(format)
      input.value = text
      // If the clicked day was already selected, Ant Design Vue restores the typed text. So write the day
      // again.
      setTimeout(() => lastTexts && setText(input, text))
    } else {
      setText(input, dayjs(`${clickedPart.title} ${(typed ?? dayjs()).format('HH:mm:ss')}`).format(format))
      // Keep the click from Ant Design Vue, which would combine the day with an outdated time.
      event.stopPropagation()
    }
  }
  useEventListener('click', combineWithClickedPart, { capture: true })

  /**
   * Keeps Ant Design Vue from showing the day under the pointer in the field, where the next typed characters
   * would be added to that day.
   */
  function hideHoveredDay(event: MouseEvent): void {
    if (event.target instanceof Element && event.target.matches('.ant-picker-cell')) event.stopPropagation()
  }
  useEventListener('mouseenter', hideHoveredDay, { capture: true })

  /**
   * Hides moves between the two inputs of a date range from Ant Design Vue, which would treat them as leaving
   * the field.
   */
  function hideMoveBetweenInputs(event: FocusEvent): void {
    const next = event.relatedTarget
    if (next instanceof Node && field.value.contains(next)) event.stopPropagation()
  }
  useEventListener(field, 'blur', hideMoveBetweenInputs, { capture: true })

  // The page asks for all unsaved input, for instance because the user has pressed Ctrl+S while the calendar
  // is still open. An incomplete date isn't read, since the user is still typing it.
  onPageEvent('store-typed-text', () => {
    if (!texts().join('') || texts().every(parseText)) read()
  })

  return { binding, choose, handleOpenChange }
}
