export interface Deferred<T> {
  promise: Promise<T>
  resolve: (value: T) => void
  reject: (reason?: unknown) => void
}

/** Whoever asks while an answer is on its way gets that one. */
export function shared<T>(action: () => Promise<T>): () => Promise<T> {
  let current: Promise<T> | undefined
  return () => (current ??= action().finally(() => (current = undefined)))
}

/** A promise that is settled from outside. */
export function createDeferred<T = void>(): Deferred<T> {
  let resolve: Deferred<T>['resolve'] = () => {}
  let reject: Deferred<T>['reject'] = () => {}
  const promise = new Promise<T>((onResolve, onReject) => {
    resolve = onResolve
    reject = onReject
  })
  return { promise, resolve, reject }
}
