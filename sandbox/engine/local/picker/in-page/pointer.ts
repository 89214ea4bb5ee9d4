export interface PointerOptions {
  /** The line that tells the user what to do. */
  hint: string
  /** "take" waits for Ctrl+click, "rest" reports where the pointer rests, "keys" only listens for keys. */
  mode: 'take' | 'rest' | 'keys'
}

export interface PointerSignal {
  kind: 'take' | 'rest' | 'leave' | 'Escape' | 'F4'
  element?: Element
  /** On the screen, in device pixels. */
  x?: number
  y?: number
}

/** Sent to a frame as text, so it may use nothing from outside itself. It leaves no name that the page could call. */
export function followPointer({ hint, mode }: PointerOptions) {
  const REST_MS = 300
  // The recorder's menu stands this near, and must outlast the way to it.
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

  function tell(signal: PointerSignal): void {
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
  function awaitRest(element: Element, event: MouseEvent): void {
    if (rested && Math.hypot(event.x - rested.event.x, event.y - rested.event.y) > MENU_REACH) {
      rested = undefined
      tell({ kind: 'leave' })
    }
    clearTimeout(restTimer)
    if (element === rested?.element) return
    restTimer = window.setTimeout(() => {
      rested = { element, event }
      const inPixels = (length: number) => Math.round(length * devicePixelRatio)
      tell({ kind: 'rest', element, x: inPixels(event.screenX), y: inPixels(event.screenY) })
    }, REST_MS)
  }

  on('keydown', (event) => {
    const { key, isTrusted, isComposing } = event
    if (!isTrusted || isComposing || key !== (mode === 'keys' ? 'F4' : 'Escape')) return
    swallow(event)
    tell({ kind: key === 'F4' ? key : 'Escape' })
  })
  on('pointermove', (event) => {
    if (mode === 'keys' || !event.isTrusted) return
    const element = elementOf(event)
    const { x, y, width, height } = element.getBoundingClientRect()
    const box = { left: `${x}px`, top: `${y}px`, width: `${width}px`, height: `${height}px` }
    Object.assign(frame.style, box, { display: 'block' })
    if (mode === 'rest') awaitRest(element, event)
  })
  on('pointerout', ({ relatedTarget }) => {
    if (relatedTarget && !(relatedTarget instanceof HTMLIFrameElement)) return
    clearTimeout(restTimer)
    // Another frame may report meanwhile, so a return to the same element counts anew.
    rested &&= { event: rested.event }
    frame.style.display = 'none'
  })
  on('scroll', () => (frame.style.display = 'none'))
  // Plain clicks still work, so that the user can get to the element.
  for (const name of ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click'] as const) {
    on(name, (event) => {
      if (mode !== 'take' || !event.isTrusted || !(event.ctrlKey || event.metaKey)) return
      swallow(event)
      if (name === 'pointerup') tell({ kind: 'take', element: elementOf(event) })
    })
  }

  return {
    /** Nothing once it is stopped. */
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
