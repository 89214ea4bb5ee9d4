import { delay } from 'es-toolkit'

/**
 * The longest time to wait for the next frame. A hidden window draws no frames: without this limit, the
 * promise below would never resolve.
 */
const MAX_WAIT_MS = 200

/**
 * Resolves once the browser has drawn the latest changes of the page. Await this before a long computation,
 * which would delay the drawing.
 */
export const waitUntilDrawn = () =>
  Promise.race([new Promise(requestAnimationFrame).then(() => delay(0)), delay(MAX_WAIT_MS)])
