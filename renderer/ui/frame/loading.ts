import { eventBus_default } from '@/foundation/page/event-bus'

export interface LoadingPayload {
  isLoading: boolean
  /** Nothing shows that the client is loading. */
  text?: string
  /** Seconds after which the overlay goes by itself; it stays when this is 0. */
  timeout?: number
  /** Offers to quit, after which `exitCallback` is called. */
  exit?: boolean
  exitCallback?: () => void
  /** Without the delay that keeps the overlay from flickering, and without a timeout. */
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

/** The page's "please wait", for all code that lets the user wait. */
export const globalLoading = {
  open({ msg = '', timeout = 200, exit = false, exitCallback }: LoadingOptions = {}): void {
    eventBus_default.$emit('isLoading', { isLoading: true, text: msg, timeout, exit, exitCallback })
  },
  close(immediate = false): void {
    eventBus_default.$emit('isLoading', { isLoading: false, immediate })
  },
}
