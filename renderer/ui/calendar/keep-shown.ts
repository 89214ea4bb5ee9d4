import { t } from '@/foundation/i18n/i18n'
import { onPageEvent } from '@/foundation/page/event-bus'
import { message } from '@/foundation/page/feedback'
import { useCurrentElement, useEventListener } from '@vueuse/core'
import dayjs, { type Dayjs } from 'dayjs'
import { isEqual } from 'es-toolkit'
import { computed, nextTick } from 'vue'
import { typedMoment } from './typed-moment'

export interface CalendarProps {
  /** How the field shows a moment. */
  format?: string
  /** How its value is written. */
  valueFormat?: string
  showTime?: boolean | object
  disabledDate?: (day: Dayjs) => boolean
  allowClear?: boolean
  /** Is told what was typed and can't be used, in place of the user. The field no longer shows it. */
  onUnusable?: (problem: string) => void
}

/**
 * The kit puts the former value back when its calendar is left without its own OK, and the click that leaves it
 * may be the one that saves. `keep` gets what the field shows then: the value of each text, or '' for no moment. It
 * answers whether that can be used.
 */
export function useKeepShown(props: CalendarProps, keep: (shown: string[]) => boolean) {
  const notation = computed(() => {
    const usual = props.showTime ? 'YYYY-MM-DD HH:mm:ss' : 'YYYY-MM-DD'
    const { onUnusable: _, ...kitProps } = props
    return { ...kitProps, format: props.format ?? usual, valueFormat: props.valueFormat ?? usual }
  })

  const field = useCurrentElement<HTMLElement>()
  // The value may be that of a day under the pointer; the title of a single field never is.
  const texts = () =>
    [...field.value.querySelectorAll('input')].map((input) => input.getAttribute('title') ?? input.value)
  let isOpen = false
  let known: string[] | undefined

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

  /** The kit reads only its own format, and would return to the former value. */
  function spellOut(input: EventTarget | null): void {
    if (!(input instanceof HTMLInputElement)) return
    const { format } = notation.value
    const text = typedMoment(input.value, format)?.format(format)
    if (!text || text === input.value) return
    input.value = text
    input.dispatchEvent(new Event('input', { bubbles: true }))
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
    if (!known || isEqual(shown, known) || keep(shown.map(valueOf)) || !shown.some(Boolean)) return
    const example = shown.map(() => dayjs().format(notation.value.format)).join(' ~ ')
    const problem = t('validation.unusableDate', { text: shown.filter(Boolean).join(' ~ '), example })
    if (props.onUnusable) props.onUnusable(problem)
    else void warn(problem)
  }

  async function warn(problem: string): Promise<void> {
    // The kit closes its calendar before it hands over the period that was chosen there.
    await nextTick()
    if (known) void message.warning(problem)
  }

  function noteOpen(opens: boolean): void {
    isOpen = opens
    if (opens) known = texts()
    else keepChanged()
  }

  // A save by the keyboard, for one, leaves the calendar open. Half a moment is still being typed.
  onPageEvent('hand-over-typing', () => {
    if (!isOpen || (texts().some(Boolean) && !texts().every(valueOf))) return
    keepChanged()
    void settle()
  })

  return { notation, settle, noteOpen }
}
