import { useAsyncState, type UseAsyncStateOptions } from '@vueuse/core'
import { ignoreReportedFailure } from '../page/failures'

type Options = Pick<UseAsyncStateOptions<false>, 'resetOnExecute'>

/**
 * Loads the data of a component. `state` is undefined until the data has been loaded, and also while the data
 * is being reloaded, unless `resetOnExecute` is false. The HTTP client reports failures to the user. If a
 * newer call of `load` has started, the result of the older call is ignored.
 */
export const useLoadedData = <Data>(load: () => Promise<Data>, options?: Options) =>
  useAsyncState<Data | undefined, [], false>(load, undefined, {
    shallow: false,
    onError: ignoreReportedFailure,
    ...options,
  })
