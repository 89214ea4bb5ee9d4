/**
 * Imitates the drag regions of Electron. There, pressing the mouse button in a drag region moves the window,
 * and the page gets no mouse event, even if a button covers the region. Here, the window doesn't move, but
 * the page gets no mouse event either. Controls in a drag region are reported as errors on the console,
 * because users couldn't click them. The function is inserted into every page as source code.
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

  /** Returns the regions in the order of the document. If two regions overlap, the later one counts. */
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
    // Stop only the events of a mouse. The keyboard and scripts can also cause a click.
    const isPress = event.isTrusted && (event.type !== 'click' || event.detail > 0)
    if (isInDragRegion && isPress) event.stopImmediatePropagation()
  }
  for (const type of ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click', 'dblclick'] as const) {
    window.addEventListener(type, stopMouseEvent, true)
  }
}
