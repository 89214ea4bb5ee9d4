import { eventBus_default } from '@/foundation/page/event-bus'

export interface LoadingPayload {
  isLoading: boolean
  /** Message of the overlay. If it is empty, the overlay says that the client is loading. */
  text?: string
  /** Seconds until the overlay disappears by itself. With 0, it stays until it is closed. */
  timeout?: number
  /** Whether the overlay has a "Quit" link, which hides the overlay and calls `exitCallback`. */
  exit?: boolean
  exitCallback?: () => void
  /** Hides the overlay without the usual delay, or shows it without a timeout. */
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
