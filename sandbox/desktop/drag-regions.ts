/**
 * Imitates Electron's drag regions: parts of a page, such as the title bar, with which the user moves the
 * window. The page gets no mouse events there, so this function blocks them. It also reports buttons and
 * fields in such a region as errors, because users couldn't click them. It's inserted into every page as
 * source code.
 */
export function blockMouseInDragRegions(): void {
  interface Region {
    isDragged: boolean
    box: DOMRect
  }

  const isDragged = (regions: Region[], x: number, y: number) =>
    regions.findLast(({ box }) => x >= box.left && x < box.right && y >= box.top && y < box.bottom)?.isDragged

  function reportIfDragged(control: Element, regions: Region[]): void {
    const { left, top, width, height } = control.getBoundingClientRect()
    const [x, y] = [left + width / 2, top + height / 2]
    const isReached = () => control.contains(document.elementFromPoint(x, y))
    if (isDragged(regions, x, y) && !control.matches(':disabled') && isReached()) {
      console.error(`A press here would move the window: ${control.outerHTML.slice(0, 300)}`)
    }
  }

  /**
   * Returns the areas of all elements that switch dragging on or off (`app-region`), in the order of the
   * document. If two areas overlap, the later one decides.
   */
  function findRegions(): Region[] {
    const regions: Region[] = []
    const controls: Element[] = []
    for (const element of document.querySelectorAll('body *')) {
      const style = getComputedStyle(element)
      if (style.visibility !== 'visible' || ['inline', 'contents', 'none'].includes(style.display)) continue
      const mode = style.getPropertyValue('app-region')
      if (mode !== 'none') regions.push({ isDragged: mode === 'drag', box: element.getBoundingClientRect() })
      if (style.cursor === 'pointer' || element.matches('button, input, textarea')) controls.push(element)
    }
    for (const control of controls) reportIfDragged(control, regions)
    return regions
  }

  let isInDragRegion = false
  function stopMouseEvent(event: MouseEvent): void {
    if (event.type === 'pointerdown') {
      isInDragRegion = isDragged(findRegions(), event.clientX, event.clientY) ?? false
    }
    // Stop only events that the user has caused with the mouse. Clicks by the keyboard or by a script must
    // still work.
    const isPress = event.isTrusted && (event.type !== 'click' || event.detail > 0)
    if (isInDragRegion && isPress) event.stopImmediatePropagation()
  }
  for (const type of ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click', 'dblclick'] as const) {
    window.addEventListener(type, stopMouseEvent, true)
  }
}
