import { useAsyncState } from '@vueuse/core'
import { noop } from 'es-toolkit'

/** What a drawer or dialog shows. `state` is empty until it has arrived; the HTTP client tells of a failure. */
export const useLoaded = <Data>(load: () => Promise<Data>) =>
  useAsyncState<Data | undefined, [], false>(load, undefined, { shallow: false, onError: noop })
