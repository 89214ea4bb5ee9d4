// Playwright runs the functions of this file in a web page, but only sends the source code of one function.
// So a function can't use anything that is declared outside of the function.

export interface RawStep {
  tag: string
  attrs: Record<string, string>
}

/**
 * One step of the path to an element. Each attribute has a regular expression, which the attribute of the
 * element must match. Null is a step that the user has switched off. Any number of nested elements may be in
 * its place.
 */
export type QueryStep = { tag: string; attrs: [name: string, pattern: string][] } | null

export type Query = { steps: QueryStep[] } | { xpath: string } | { cssParts: string[] }

/** Describes the element and all of its ancestors, beginning with the `body`. */
export function getElementAncestry(element: Node): RawStep[] {
  const steps: RawStep[] = []
  for (let at: Node | null = element; at && at !== document.documentElement;) {
    if (at instanceof ShadowRoot) {
      steps.unshift({ tag: '$shadow$', attrs: {} })
      at = at.host
    } else if (at instanceof Element) {
      const tag = at.localName
      const attrs: RawStep['attrs'] = {}
      for (const name of ['id', 'class', 'name', 'type']) {
        const value = at.getAttribute(name)
        if (value) attrs[name] = value
      }
      const siblings = [...(at.parentNode?.children ?? [])].filter(({ localName }) => localName === tag)
      attrs.index = String(siblings.indexOf(at) + 1)
      const text = at === element && at.textContent.trim().replace(/\s+/g, ' ')
      if (text && text.length <= 100) attrs.text = text
      steps.unshift({ tag, attrs })
      at = at.parentNode
    } else break
  }
  return steps
}

export function findElements(query: Query): Element[] {
  const isElement = (node: unknown) => node instanceof Element
  if ('xpath' in query) {
    const found = document.evaluate(query.xpath, document, null, XPathResult.ORDERED_NODE_SNAPSHOT_TYPE)
    return Array.from({ length: found.snapshotLength }, (_, index) => found.snapshotItem(index)).filter(
      isElement,
    )
  }
  let places: ParentNode[] = [document]
  const shadowRoots = () => places.filter(isElement).flatMap(({ shadowRoot }) => shadowRoot ?? [])
  if ('cssParts' in query) {
    query.cssParts.forEach((part, index) => {
      places = (index ? shadowRoots() : places).flatMap((place) => [...place.querySelectorAll(part)])
    })
    return places.filter(isElement)
  }

  // Position of each element among its siblings with the same tag, as in `:nth-of-type`. The positions of all
  // siblings are determined together, because counting again for each sibling would be very slow in a long
  // table.
  const positions = new Map<Element, number>()
  function valueOf(element: Element, name: string): string | null {
    if (name === 'text') return element.textContent.trim().replace(/\s+/g, ' ')
    if (name !== 'index') return element.getAttribute(name)
    if (!positions.has(element)) {
      const counts = new Map<string, number>()
      for (const child of element.parentNode?.children ?? []) {
        const count = (counts.get(child.localName) ?? 0) + 1
        counts.set(child.localName, count)
        positions.set(child, count)
      }
    }
    return String(positions.get(element))
  }
  let isAnyDepth = true
  for (const step of query.steps) {
    if (step?.tag === '$shadow$') {
      if (isAnyDepth) places = places.flatMap((place) => [...place.querySelectorAll('*')])
      places = shadowRoots()
    } else if (step) {
      const tests = step.attrs.map(([name, pattern]) => ({ name, pattern: new RegExp(pattern, 's') }))
      const below = places.flatMap((place) => [
        ...(isAnyDepth ? place.querySelectorAll('*') : place.children),
      ])
      places = [...new Set(below)].filter(
        (element) =>
          (step.tag === '*' || element.localName.toLowerCase() === step.tag.toLowerCase()) &&
          tests.every(({ name, pattern }) => {
            const value = valueOf(element, name)
            return value !== null && pattern.test(value)
          }),
      )
    }
    isAnyDepth = !step
  }
  return places.filter(isElement)
}

/** Highlights the elements for the given time. The returned function removes the highlight earlier. */
export function highlightElements(elements: Element[], durationMs: number): () => void {
  elements[0]?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  const frame = { outline: '2px solid #f5222d', outlineOffset: '-2px' }
  // Draw the outline with an animation, because an animation doesn't change the attributes of the page's
  // elements.
  const marks = elements.slice(0, 500).map((element) => element.animate([frame, frame], durationMs))
  return () => marks.forEach((mark) => mark.cancel())
}

/**
 * Finds out to which entry of a list each element in `fields` belongs, for example the price of each product.
 * Returns one field for each entry, or undefined for an entry without a field. `possibleLists` contains the
 * entries of several lists. The first list in which each field belongs to a different entry is used. If there
 * is no such list, returns `fields`.
 */
export function findFieldOfEachEntry(fields: Element[], possibleLists: Element[][]): (Element | undefined)[] {
  const isHeading = (entry: Element) => entry.localName === 'tr' && !entry.querySelector(':scope > td')
  for (const entries of possibleLists) {
    const isEntry = new Set<Node | null>([...entries, null])
    const fieldOf = new Map<Node | null, Element>()
    for (const field of fields) {
      let at: Node | null = field
      while (!isEntry.has(at)) at = at instanceof ShadowRoot ? at.host : (at?.parentNode ?? null)
      fieldOf.set(at, field)
    }
    const hasOneEach = fieldOf.size === fields.length && !fieldOf.has(null)
    if (!hasOneEach) continue
    const body = entries.filter((entry) => !isHeading(entry))
    return (body.length ? body : entries).map((entry) => fieldOf.get(entry))
  }
  return fields
}

/**
 * Aligns columns that were scraped from a definition list (`<dl>`). Each description is placed in the row of
 * its term. If a term has several descriptions, the term is repeated in each of their rows.
 */
export function alignDefinitionListColumns(
  firstColumn: (Element | undefined)[],
  otherColumns: (Element | undefined)[][],
): (Element | undefined)[][] {
  const columns = [firstColumn, ...otherColumns]
  function termOf(entry: Element): Element {
    let at = entry
    while (at.localName === 'dd' && at.previousElementSibling) at = at.previousElementSibling
    return at
  }
  const terms = new Map<Element, Element[][]>()
  columns.forEach((fields, column) => {
    for (const field of fields) {
      const entry = field?.closest('dt, dd')
      if (!field || !entry) continue
      const term = termOf(entry)
      const beside = terms.get(term) ?? columns.map(() => [])
      beside[column]?.push(field)
      terms.set(term, beside)
    }
  })
  const inOrder = [...terms].sort(([one], [other]) =>
    one.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1,
  )
  return columns.map((_, column) =>
    inOrder.flatMap(([term, beside]) => {
      const fields = beside[column] ?? []
      const ofTerm = fields.find((field) => term.localName === 'dt' && term.contains(field))
      const height = Math.max(...beside.map(({ length }) => length))
      return Array.from({ length: height }, (_, row) => ofTerm ?? fields[row])
    }),
  )
}

/**
 * The elements with this tag and CSS class usually have the same position in their parents: `index`, counted
 * from 1. Returns whether some parents have another element at this position, for example because they lack
 * an earlier element.
 */
export function haveDifferentPositions(
  parents: Element[],
  { tag, className, index }: { tag: string; className: string; index: number },
): boolean {
  const classes = parents.map(({ children }) =>
    [...children].filter(({ localName }) => localName === tag).map((child) => child.getAttribute('class')),
  )
  if (classes.some((all) => all.indexOf(className) !== all.lastIndexOf(className))) return false
  // Collect the classes of the fields that appear together with the wanted field. If another parent has such
  // a class at this position, this is a different field. If it has an unknown class there, this can be the
  // same field: for example, a price may have another class while it is reduced.
  const others = new Set(classes.filter((all) => all.includes(className)).flat())
  return classes.some((all) => {
    if (all.includes(className)) return all[index - 1] !== className
    return all.length >= index && others.has(all[index - 1] ?? null)
  })
}

/** Returns the visible text of each element, and the addresses of its link and its image. */
export function readTextsAndLinks(
  elements: (Element | undefined)[],
): { text: string; href?: string; src?: string }[] {
  return elements.map((element) => {
    if (!element) return { text: '' }
    const isField = element.matches('input, textarea, select') && 'value' in element
    const shown = element instanceof HTMLElement ? element.innerText : element.textContent
    const link = element.closest('a[href]') ?? element.querySelector('a[href]')
    const picture = element instanceof HTMLImageElement ? element : element.querySelector('img')
    return {
      text: isField ? String(element.value) : shown.trim(),
      ...(link instanceof HTMLAnchorElement && { href: link.href }),
      ...(picture && { src: picture.src }),
    }
  })
}

/**
 * Returns the cells of a table by row and column. A cell that spans several rows or columns is repeated at
 * each of its positions. `plain` is the first row that has a separate cell for each column, so the index of a
 * cell is the index of its column. `plain` is empty if there is no such row.
 */
export function getTableCells(table: Element): { head: Element[]; rows: Element[][]; plain: Element[] } {
  const lines = table instanceof HTMLTableElement ? [...table.rows] : []
  const grid = lines.map((): Element[] => [])
  lines.forEach((line, row) => {
    let column = 0
    for (const cell of line.cells) {
      while (grid[row]?.[column]) column++
      for (const cells of grid.slice(row, row + (cell.rowSpan || 1))) {
        for (let place = column; place < column + cell.colSpan; place++) cells[place] = cell
      }
    }
  })
  const isHead = (line: HTMLTableRowElement) =>
    line.parentElement?.localName === 'thead' || [...line.cells].every(({ localName }) => localName === 'th')
  const firstRow = lines.findIndex((line) => !isHead(line))
  const headLines = firstRow < 0 ? lines.length : firstRow
  const [heads, rows] = [grid.slice(0, headLines), grid.slice(headLines)]
  // A table can have several heading rows. For example, the first one may only contain a remark above all
  // columns. The row with the most cells contains the titles of the columns.
  const names = Math.max(...heads.map((line) => new Set(line).size))
  const width = rows.reduce((widest, { length }) => Math.max(widest, length), 0)
  const isPlain = (row: Element[]) =>
    new Set(row).size === width && row.every((cell) => cell.parentNode === row[0]?.parentNode)
  return {
    head: heads.findLast((line) => new Set(line).size === names) ?? [],
    rows,
    plain: rows.find(isPlain) ?? [],
  }
}
