import { useAsyncState, type UseAsyncStateOptions } from '@vueuse/core'
import { ignoreTold } from '../page/failures'

type Options = Pick<UseAsyncStateOptions<false>, 'resetOnExecute'>

/**
 * What a view shows. `state` is empty until it has arrived, and again while it is loaded anew, unless
 * `resetOnExecute` is false. The HTTP client tells of a failure; an answer to an older call is dropped.
 */
export const useLoaded = <Data>(load: () => Promise<Data>, options?: Options) =>
  useAsyncState<Data | undefined, [], false>(load, undefined, {
    shallow: false,
    onError: ignoreTold,
    ...options,
  })
