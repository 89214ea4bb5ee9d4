/**
 * Runs in every page. A press in a drag region moves an Electron window and never reaches the page, whatever lies
 * above that region. Here no window moves, but the press is lost too, and each control in such a place is named.
 */
export function takePressesInDragRegions(): void {
  interface Region {
    isDragged: boolean
    box: DOMRect
  }

  const isDragged = (regions: Region[], x: number, y: number) =>
    regions.findLast(({ box }) => x >= box.left && x < box.right && y >= box.top && y < box.bottom)?.isDragged

  function nameIfDragged(control: Element, regions: Region[]): void {
    const { left, top, width, height } = control.getBoundingClientRect()
    const [x, y] = [left + width / 2, top + height / 2]
    const isReached = () => control.contains(document.elementFromPoint(x, y))
    if (isDragged(regions, x, y) && !control.matches(':disabled') && isReached()) {
      console.error(`A press here would move the window: ${control.outerHTML.slice(0, 300)}`)
    }
  }

  /** In the order of the document: a later region takes its place from those before it. */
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
    for (const control of controls) nameIfDragged(control, regions)
    return regions
  }

  let isTaken = false
  function take(event: MouseEvent): void {
    if (event.type === 'pointerdown') {
      isTaken = isDragged(findRegions(), event.clientX, event.clientY) ?? false
    }
    // The keyboard clicks too, and a script may.
    const isPress = event.isTrusted && (event.type !== 'click' || event.detail > 0)
    if (isTaken && isPress) event.stopImmediatePropagation()
  }
  for (const type of ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click', 'dblclick'] as const) {
    window.addEventListener(type, take, true)
  }
}
