// Accepts a date that the user types into a date field without clicking "OK", even if the date has another
// format than the field. Ant Design Vue would discard this date.
import { t } from '@/foundation/i18n/i18n'
import { onPageEvent } from '@/foundation/page/event-bus'
import { message } from '@/foundation/page/feedback'
import { useCurrentElement, useEventListener } from '@vueuse/core'
import dayjs, { type Dayjs } from 'dayjs'
import { isEqual, omit } from 'es-toolkit'
import { computed, type Ref } from 'vue'
import { parseTypedDate } from '../calendar/parse-typed-date'

export interface DateFieldProps {
  /** The format in which the field displays dates, such as `YYYY-MM-DD`. */
  format?: string
  /** The format of the dates that the field passes to its parent. */
  valueFormat?: string
  showTime?: boolean | object
  disabledDate?: (day: Dayjs) => boolean
  allowClear?: boolean
  onOpenChange?: (isOpen: boolean) => void
  /**
   * Called with an error message if the typed text isn't a valid date, and without a message when the
   * calendar opens again, to remove the error. Without this function, the message appears as a toast.
   */
  onUnusable?: (problem?: string) => void
}

const TIME_CELL = '.ant-picker-time-panel-cell'
/**
 * Matches everything in the calendar that selects a date or time when it is clicked: the days, the hours,
 * minutes and seconds, and the buttons "Now" and "Today".
 */
const SELECTABLE_PARTS = `.ant-picker-date-panel td:not(.ant-picker-cell-disabled), .ant-picker-now-btn,
  .ant-picker-today-btn:not(.ant-picker-today-btn-disabled), ${TIME_CELL}`

/**
 * Lets the user type dates into a date field or date range of Ant Design Vue. When the calendar closes, calls
 * `setValue` with the date of each input, or without dates to clear the field. If the user closes the
 * calendar by clicking a button of the page, such as "Save", `setValue` is called before the button reacts,
 * so the new date is saved.
 */
export function useTypedDateInput(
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
   * The props for the date field of Ant Design Vue. An empty value must be passed as null, because the field
   * would otherwise keep displaying the previous date. The library's types don't allow null, so the return
   * type is `object`.
   */
  const binding = computed((): object => ({ ...fieldOptions.value, value: value.value || null }))
  const parseText = (text: string) => parseTypedDate(text, fieldOptions.value.format)

  const field = useCurrentElement<HTMLElement>()
  const inputs = () => [...field.value.querySelectorAll('input')]
  const texts = () => inputs().map(({ value }) => value.trim())
  /**
   * The texts that were in the inputs when the calendar opened, or when they were last converted to dates.
   * Undefined while the calendar is closed.
   */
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
   * Called when Ant Design Vue reports a new date. This date can be older than the text in the field, so the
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

  /** Rewrites a typed date in the format of the field, because Ant Design Vue can't read other formats. */
  function rewriteInFieldFormat(input: HTMLInputElement): void {
    setText(input, parseText(input.value)?.format(fieldOptions.value.format) ?? input.value)
  }

  function prepareKey({ key, target }: KeyboardEvent): void {
    if (key === 'Escape') markAsRead()
    if (!['Enter', 'Tab'].includes(key) || !(target instanceof HTMLInputElement)) return
    rewriteInFieldFormat(target)
    // When the user moves to the second input of a date range with Enter, Ant Design Vue restores an older
    // text in the first input. So write the typed text again afterwards.
    const text = target.value
    field.value.addEventListener('keydown', () => lastTexts && setText(target, text), { once: true })
  }
  useEventListener(field, 'keydown', prepareKey, { capture: true })

  /**
   * Returns the input that changes when the user clicks a date in the calendar. Returns undefined while the
   * calendar is closed.
   */
  function activeInput(): HTMLInputElement | undefined {
    if (!lastTexts) return undefined
    return inputs().find((input) => input.closest('.ant-picker-input-active')) ?? inputs()[0]
  }

  /**
   * Passes the typed date to Ant Design Vue as soon as the user presses the mouse button in the calendar. The
   * `click` event would be too late: "OK" is disabled until Ant Design Vue knows a date, and a disabled
   * button can't be clicked.
   */
  function prepareCalendarClick({ target }: PointerEvent): void {
    const input = activeInput()
    if (!input || !(target instanceof Element) || target === input || target.closest(SELECTABLE_PARTS)) return
    if (field.value.contains(target) || target.closest('.ant-picker-dropdown')) rewriteInFieldFormat(input)
  }
  useEventListener('pointerdown', prepareCalendarClick, { capture: true })

  /**
   * If the user clicks a day, keeps the typed time. If the user clicks a time, keeps the typed day. The text
   * must not change before the `click` event: the calendar displays the month of the text, so another day
   * could appear under the pointer while the mouse button is pressed.
   */
  function combineWithClickedPart(event: MouseEvent): void {
    const input = activeInput()
    const clickedPart = event.target instanceof Element && event.target.closest<HTMLElement>(SELECTABLE_PARTS)
    if (!input || !clickedPart) return
    const { format, showTime, disabledDate } = fieldOptions.value
    const typed = parseText(input.value)
    if (clickedPart.matches(TIME_CELL)) {
      // The typed time may be incomplete. Then use only the typed day.
      const typedDay = parseText(input.value.trim().split(' ', 1).join())
      const moments = [typed, typedDay, ...texts().map((text) => parseText(text)?.startOf('day'))]
      const start = moments.find((moment) => moment && !disabledDate?.(moment)) ?? dayjs().startOf('day')
      setText(input, start.format(format))
    } else if (!showTime || !clickedPart.title) {
      // Change the text without an `input` event. Otherwise, Ant Design Vue would already know the clicked
      // day, and wouldn't report the click as a change.
      const text = dayjs(clickedPart.title || undefined).format(format)
      input.value = text
      // If the clicked day was already selected, Ant Design Vue restores the typed text after the click. So
      // write the clicked day again afterwards.
      setTimeout(() => lastTexts && setText(input, text))
    } else {
      setText(input, dayjs(`${clickedPart.title} ${(typed ?? dayjs()).format('HH:mm:ss')}`).format(format))
      // Hide this click from Ant Design Vue, which would combine the clicked day with the previous time
      // instead of the typed one.
      event.stopPropagation()
    }
  }
  useEventListener('click', combineWithClickedPart, { capture: true })

  /**
   * Prevents Ant Design Vue from displaying the day under the mouse pointer in the field as a preview. If the
   * user continued typing, the characters would be added to this preview.
   */
  function hideHoveredDay(event: MouseEvent): void {
    if (event.target instanceof Element && event.target.matches('.ant-picker-cell')) event.stopPropagation()
  }
  useEventListener('mouseenter', hideHoveredDay, { capture: true })

  /**
   * Stops the `blur` event when the focus moves from one input of a date range to the other. Ant Design Vue
   * would otherwise assume that the user has left the field.
   */
  function hideMoveBetweenInputs(event: FocusEvent): void {
    const next = event.relatedTarget
    if (next instanceof Node && field.value.contains(next)) event.stopPropagation()
  }
  useEventListener(field, 'blur', hideMoveBetweenInputs, { capture: true })

  // This event is emitted before the page saves, for instance after Ctrl+S. If the calendar is still open,
  // the typed date has to be included, but only if it is complete.
  onPageEvent('store-typed-text', () => {
    if (!texts().join('') || texts().every(parseText)) read()
  })

  return { binding, choose, handleOpenChange }
}
