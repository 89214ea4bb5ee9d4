import { delay } from 'es-toolkit'

/**
 * A hidden window doesn't draw anything. Without this time limit, `waitUntilPageIsDrawn` would wait forever there.
 */
const MAX_WAIT_MS = 200

/**
 * Resolves when the browser has displayed the latest changes of the page. Await this before a long
 * computation, because the browser can't draw anything during the computation.
 */
export const waitUntilPageIsDrawn = (): Promise<void> =>
  Promise.race([new Promise(requestAnimationFrame).then(() => delay(0)), delay(MAX_WAIT_MS)])
