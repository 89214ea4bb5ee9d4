import { useAsyncState, type UseAsyncStateOptions, type UseAsyncStateReturn } from '@vueuse/core'
import { rethrowUnlessReported } from '../page/failures'

type Options = Pick<UseAsyncStateOptions<false>, 'resetOnExecute'>

/**
 * Loads the data of a Vue component. The returned `state` is undefined until the data has been loaded. While
 * the data is loaded again, `state` is undefined, too, unless `resetOnExecute` is false.
 */
export const useLoadedData = <Data>(
  load: () => Promise<Data>,
  options?: Options,
): UseAsyncStateReturn<Data | undefined, [], false> =>
  useAsyncState<Data | undefined, [], false>(load, undefined, {
    shallow: false,
    onError: rethrowUnlessReported,
    ...options,
  })
