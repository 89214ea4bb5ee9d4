export interface PointerOptions {
  /** Text at the bottom of the web page that tells the user what to do. */
  hint: string
  /**
   * What is reported to the engine. "take": the element that the user clicks while holding Ctrl. "rest": the
   * element on which the mouse pointer rests. "keys": only the key F4.
   */
  mode: 'take' | 'rest' | 'keys'
}

export interface PointerSignal {
  kind: 'take' | 'rest' | 'leave' | 'Escape' | 'F4'
  element?: Element
  /** Position of the mouse pointer on the screen, in device pixels. */
  x?: number
  y?: number
}

/**
 * Reports what the user does with the mouse and keyboard in one frame of a web page. Playwright sends this
 * function to the page as source code, so it can't use anything that is declared outside of the function. It
 * must not create global variables, because scripts of the page could use them.
 */
export function reportPointer({ hint, mode }: PointerOptions) {
  const REST_MS = 300
  // The recorder opens a menu near the mouse pointer, at most this many pixels away. While the user moves the
  // pointer to the menu, the menu has to stay open.
  const MENU_REACH = 60

  const layer = document.createElement('quorvix-picker')
  const add = (style: string) => {
    const part = layer.appendChild(document.createElement('div'))
    part.style.cssText = `all: initial; position: fixed; z-index: 2147483647; pointer-events: none; ${style}`
    return part
  }
  const frame = add('display: none; outline: 2px solid #726fff; background: #726fff22')
  if (window === top) {
    add(`left: 0; right: 0; bottom: 0; padding: 8px; text-align: center; font: 14px system-ui, sans-serif;
      color: #fff; background: #1f2937e6`).textContent = hint
  }
  layer.dataset.mode = mode
  document.documentElement.append(layer)

  const signals: PointerSignal[] = []
  const ending = new AbortController()
  let wake = () => {}
  let restTimer = 0
  let rested: { element?: Element; event: MouseEvent } | undefined

  function report(signal: PointerSignal): void {
    signals.push(signal)
    wake()
  }
  function on<Name extends keyof WindowEventMap>(
    name: Name,
    listener: (event: WindowEventMap[Name]) => void,
  ) {
    addEventListener(name, listener, { capture: true, signal: ending.signal })
  }
  function swallow(event: Event): void {
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  function elementOf(event: Event): Element {
    const [target] = event.composedPath()
    return target instanceof Element && target !== document.documentElement ? target : document.body
  }
  function waitForRest(element: Element, event: MouseEvent): void {
    if (rested && Math.hypot(event.x - rested.event.x, event.y - rested.event.y) > MENU_REACH) {
      rested = undefined
      report({ kind: 'leave' })
    }
    clearTimeout(restTimer)
    if (element === rested?.element) return
    restTimer = window.setTimeout(() => {
      rested = { element, event }
      const inPixels = (length: number) => Math.round(length * devicePixelRatio)
      report({ kind: 'rest', element, x: inPixels(event.screenX), y: inPixels(event.screenY) })
    }, REST_MS)
  }

  on('keydown', (event) => {
    const { key, isTrusted, isComposing } = event
    if (!isTrusted || isComposing || key !== (mode === 'keys' ? 'F4' : 'Escape')) return
    swallow(event)
    report({ kind: key === 'F4' ? key : 'Escape' })
  })
  on('pointermove', (event) => {
    if (mode === 'keys' || !event.isTrusted) return
    const element = elementOf(event)
    const { x, y, width, height } = element.getBoundingClientRect()
    const box = { left: `${x}px`, top: `${y}px`, width: `${width}px`, height: `${height}px` }
    Object.assign(frame.style, box, { display: 'block' })
    if (mode === 'rest') waitForRest(element, event)
  })
  on('pointerout', ({ relatedTarget }) => {
    if (relatedTarget && !(relatedTarget instanceof HTMLIFrameElement)) return
    clearTimeout(restTimer)
    // The mouse pointer has left this frame of the web page, and can now rest on elements of other frames.
    // Forget the last reported element, so that it is reported again when the pointer returns to this frame.
    rested &&= { event: rested.event }
    frame.style.display = 'none'
  })
  on('scroll', () => (frame.style.display = 'none'))
  // Only clicks with Ctrl select an element. All other clicks work as usual, so that the user can, for
  // example, first open the menu that contains the element.
  for (const name of ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click'] as const) {
    on(name, (event) => {
      if (mode !== 'take' || !event.isTrusted || !(event.ctrlKey || event.metaKey)) return
      swallow(event)
      if (name === 'pointerup') report({ kind: 'take', element: elementOf(event) })
    })
  }

  return {
    /**
     * Waits until the user does something that has to be reported. Returns undefined after `stop` was called.
     */
    async next(): Promise<PointerSignal | undefined> {
      if (!signals.length && !ending.signal.aborted) await new Promise<void>((resolve) => (wake = resolve))
      return signals.shift()
    },
    stop(): void {
      ending.abort()
      clearTimeout(restTimer)
      layer.remove()
      wake()
    },
  }
}
