import { t } from '@/foundation/i18n/i18n'
import { onPageEvent } from '@/foundation/page/event-bus'
import { message } from '@/foundation/page/feedback'
import { useCurrentElement, useEventListener } from '@vueuse/core'
import dayjs, { type Dayjs } from 'dayjs'
import { delay, isEqual } from 'es-toolkit'
import { computed, nextTick } from 'vue'
import { typedMoment } from './typed-moment'

/** What was typed and can't be used. The field no longer shows it, until it is put back. */
export interface UnusableText {
  problem: string
  putBack: () => Promise<void>
}

export interface CalendarProps {
  /** How the field shows a moment. */
  format?: string
  /** How its value is written. */
  valueFormat?: string
  showTime?: boolean | object
  disabledDate?: (day: Dayjs) => boolean
  allowClear?: boolean
  /** Is told of it in place of the user, and of nothing once the field is edited again. */
  onUnusable?: (text?: UnusableText) => void
}

/**
 * The kit puts the former value back when its calendar is left without its own OK, and the click that leaves it
 * may be the one that saves. `keep` gets what the field shows then: the value of each text, or '' for no moment, and
 * whether all of it was deleted. It answers whether that can be used.
 */
export function useKeepShown(props: CalendarProps, keep: (shown: string[], isEmptied: boolean) => boolean) {
  const notation = computed(() => {
    const usual = props.showTime ? 'YYYY-MM-DD HH:mm:ss' : 'YYYY-MM-DD'
    const { onUnusable: _, ...kitProps } = props
    return { ...kitProps, format: props.format ?? usual, valueFormat: props.valueFormat ?? usual }
  })

  const field = useCurrentElement<HTMLElement>()
  const inputs = () => [...field.value.querySelectorAll('input')]
  // The value may be that of a day under the pointer; the title of a single field never is.
  const texts = () => inputs().map((input) => (input.getAttribute('title') ?? input.value).trim())
  let isOpen = false
  let known: string[] | undefined
  /** The texts that the field shows, where its value has led to others. */
  let putBackTexts: string[] | undefined

  function valueOf(text: string): string {
    const { format, valueFormat, disabledDate } = notation.value
    const moment = typedMoment(text, format)
    return moment && !disabledDate?.(moment) ? moment.format(valueFormat) : ''
  }

  /** The user has chosen or given up: only what changes after that is to be kept. */
  async function settle(): Promise<void> {
    known = undefined
    await nextTick()
    if (isOpen) known = texts()
  }
  useEventListener(field, 'keydown', ({ key }) => key === 'Escape' && settle(), { capture: true })

  function write(input: HTMLInputElement, text: string): void {
    input.value = text
    input.dispatchEvent(new Event('input', { bubbles: true }))
  }

  /** The kit reads only its own format, and would return to the former value. */
  function spellOut(input: EventTarget | null): void {
    if (!(input instanceof HTMLInputElement)) return
    const { format } = notation.value
    const text = typedMoment(input.value, format)?.format(format)
    if (text && text !== input.value) write(input, text)
  }
  useEventListener(field, 'keydown', ({ key, target }) => key === 'Enter' && spellOut(target), {
    capture: true,
  })

  /** Between the two texts of a period the kit would take the step for a way out, and drop what was typed. */
  function stepInside(event: FocusEvent): void {
    if (!(event.relatedTarget instanceof Node) || !field.value.contains(event.relatedTarget)) return
    spellOut(event.target)
    event.stopPropagation()
  }
  useEventListener(field, 'blur', stepInside, { capture: true })

  function keepChanged(): void {
    const shown = texts()
    const isEmptied = !shown.some(Boolean)
    if (!known || isEqual(shown, known) || keep(shown.map(valueOf), isEmptied) || isEmptied) return
    const example = shown.map(() => dayjs().format(notation.value.format)).join(' ~ ')
    const problem = t('validation.unusableDate', { text: shown.filter(Boolean).join(' ~ '), example })
    if (props.onUnusable) props.onUnusable({ problem, putBack: () => putBack(shown) })
    else void warn(problem)
  }

  async function putBack(shown: string[]): Promise<void> {
    // The kit empties a text a moment after the focus has left it.
    await delay(0)
    if (isOpen) return
    putBackTexts = shown
    for (const [index, input] of inputs().entries()) {
      const text = shown[index] ?? ''
      // One day of a period that it can read would have the kit drop both. With a blank it can't.
      write(input, valueOf(text) ? `${text} ` : text)
    }
  }

  async function warn(problem: string): Promise<void> {
    // The kit closes its calendar before it hands over the period that was chosen there.
    await nextTick()
    if (known) void message.warning(problem)
  }

  /** The kit opens with the texts of the value, and tells of one click as of three: it opens, closes, and opens. */
  async function openPutBack(): Promise<void> {
    known = []
    props.onUnusable?.()
    await delay(0)
    if (!isOpen || !putBackTexts) return
    const [text = '', ...more] = putBackTexts
    putBackTexts = undefined
    const [input] = inputs()
    // The kit draws both days of a period anew as soon as it can read one: they have to be typed again.
    if (input && more.length === 0) write(input, text)
  }

  function noteOpen(opens: boolean): void {
    isOpen = opens
    if (putBackTexts) return void (opens && openPutBack())
    if (!opens) return keepChanged()
    known = texts()
    props.onUnusable?.()
  }

  // A save by the keyboard, for one, leaves the calendar open. Half a moment is still being typed.
  onPageEvent('hand-over-typing', () => {
    if (!isOpen || (texts().some(Boolean) && !texts().every(valueOf))) return
    keepChanged()
    void settle()
  })

  return { notation, settle, noteOpen }
}
