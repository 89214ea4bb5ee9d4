import { eventBus_default } from '@/foundation/page/event-bus'

export interface LoadingPayload {
  isLoading: boolean
  /** Text in the loading overlay. If the text is empty, a default text is displayed. */
  text?: string
  /**
   * Seconds after which the loading overlay disappears, even if the operation hasn't ended. With 0, there is
   * no time limit.
   */
  timeout?: number
  /**
   * Whether the loading overlay has a "Quit" link. A click on the link hides the overlay and calls
   * `exitCallback`.
   */
  exit?: boolean
  exitCallback?: () => void
  /**
   * Hides the loading overlay without the usual delay or, if `isLoading` is true, shows it without a time
   * limit.
   */
  immediate?: boolean
}

declare module '@/foundation/page/event-bus' {
  interface PageEvents {
    isLoading: [payload: LoadingPayload]
  }
}

interface LoadingOptions extends Pick<LoadingPayload, 'timeout' | 'exit' | 'exitCallback'> {
  msg?: string
}

/** Shows and hides the loading overlay of the page. */
export const globalLoading = {
  open({ msg = '', timeout = 200, exit = false, exitCallback }: LoadingOptions = {}): void {
    eventBus_default.$emit('isLoading', { isLoading: true, text: msg, timeout, exit, exitCallback })
  },
  close(immediate = false): void {
    eventBus_default.$emit('isLoading', { isLoading: false, immediate })
  },
}
