export interface Deferred<T> {
  promise: Promise<T>
  resolve: (value: T) => void
  reject: (reason?: unknown) => void
}

/**
 * Returns a function that runs `action`. If this function is called while `action` is still running, `action`
 * isn't started again, and the caller gets the promise of the first call.
 */
export function shared<T>(action: () => Promise<T>): () => Promise<T> {
  let pending: Promise<T> | undefined
  return () => (pending ??= action().finally(() => (pending = undefined)))
}

/** Returns a promise together with the functions that resolve and reject the promise. */
export function createDeferred<T = void>(): Deferred<T> {
  let resolve: Deferred<T>['resolve'] = () => {}
  let reject: Deferred<T>['reject'] = () => {}
  const promise = new Promise<T>((onResolve, onReject) => {
    resolve = onResolve
    reject = onReject
  })
  return { promise, resolve, reject }
}
