import { delay } from 'es-toolkit'

/** A hidden window draws no frames. */
const FRAME_PATIENCE_MS = 200

/** Lets the page show what has changed, before work that holds it up. */
export const untilDrawn = () =>
  Promise.race([new Promise(requestAnimationFrame).then(() => delay(0)), delay(FRAME_PATIENCE_MS)])
