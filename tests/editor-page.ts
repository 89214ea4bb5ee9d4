import type { Locator, Page } from 'playwright'

/**
 * Returns functions with which a test uses the editor like a user. The client's language must be English. Row
 * numbers begin at 0, and only count rows that are currently rendered.
 */
export function editorOf(page: Page) {
  const flow = page.getByRole('tree', { name: 'Flow', exact: true })
  const palette = page.getByRole('tree', { name: 'Basic Atom' })
  const rows = flow.getByRole('treeitem')
  const tool = (name: string) => page.getByRole('toolbar').getByRole('button', { name, exact: true })
  const tab = (name: string) =>
    page.getByRole('tablist', { name: 'Process management' }).getByRole('tab', { name })

  async function getBox(target: Locator) {
    await target.waitFor()
    const box = await target.boundingBox()
    if (!box) throw new Error(`${target.toString()} is not on the screen.`)
    return box
  }

  /**
   * Drags an action from the palette or a row of the flow, and drops it below the row with the number
   * `below`. Without `below`, drops it at the top of the flow.
   */
  async function drag(source: Locator, below?: number): Promise<void> {
    await source.hover({ position: { x: 30, y: 12 } })
    const { x, y, height } = await getBox(below === undefined ? flow : rows.nth(below))
    await page.mouse.down()
    await page.mouse.move(x + 200, y + (below === undefined ? 4 : height - 4), { steps: 4 })
    await page.locator('.flow-drop-place').waitFor()
    await page.mouse.up()
  }

  async function findInPalette(title: string): Promise<Locator> {
    await page.getByRole('textbox', { name: 'Search atoms' }).fill(title)
    // When the search is complete, the palette highlights the matching titles with `b` elements.
    const marked = page.locator('b').getByText(title, { exact: true })
    return palette
      .locator('[role=treeitem]:not([aria-expanded])')
      .and(page.getByLabel(title, { exact: true }))
      .filter({ has: marked })
      .last()
  }

  /**
   * Calls `insert`, which inserts actions into the flow. Then waits until the first inserted action is
   * selected.
   */
  async function insertAndWait(insert: () => Promise<void>): Promise<void> {
    const before = await flow.innerText()
    await insert()
    await page.waitForFunction((text) => {
      const list = document.querySelector<HTMLElement>('#listwrapper')
      return list?.innerText !== text && list?.querySelector('[aria-selected=true][role=treeitem]')
    }, before)
  }

  return {
    flow,
    palette,
    rows,
    tool,
    tab,
    untilOpen: () => flow.waitFor(),

    /** Opens a robot in the editor by changing the URL, instead of clicking through the list of robots. */
    async open(robotId: string, name = 'Robot'): Promise<void> {
      const query = new URLSearchParams({ projectId: robotId, projectName: name, projectVersion: '0' })
      await page.evaluate((hash) => (location.hash = hash), `#/arrange/editorPage?${query}`)
      await flow.waitFor()
    },

    async leave(): Promise<void> {
      await tool('Go back').click()
      await page.waitForURL((url) => !url.hash.includes('/arrange'))
    },

    /** Returns the kind of action in each row, such as `Code.If`, indented by two spaces for each level. */
    outline: () =>
      rows.evaluateAll((all) =>
        all.map((row) => '  '.repeat(Number(row.ariaLevel) - 1) + row.getAttribute('data-key')),
      ),

    dragAtom: (title: string, below?: number) =>
      insertAndWait(async () => drag(await findInPalette(title), below)),
    dragRow: (row: number, below?: number) => drag(rows.nth(row), below),

    /** Inserts an action with the search field in the flow, either below a row or at the end of the flow. */
    insertAtom: (title: string, below?: number) =>
      insertAndWait(async () => {
        if (below !== undefined) {
          const row = rows.nth(below)
          await row.hover({ position: { x: 20, y: (await getBox(row)).height - 4 } })
          await row.getByTitle('Insert here').click()
        }
        await flow.getByRole('combobox').fill(title)
        await page.locator('.ant-select-item-option').getByText(title, { exact: true }).click()
      }),

    /** Double-clicks a row to open the form with its parameters. */
    openRow: (row: number) => rows.nth(row).dblclick({ position: { x: 110, y: 16 } }),

    async chooseInMenu(row: number, name: string): Promise<void> {
      await rows.nth(row).click({ button: 'right', position: { x: 20, y: 12 } })
      await page.getByRole('menuitem', { name }).click()
    },

    async addSubProcess(name: string): Promise<void> {
      await page.getByTitle('New', { exact: true }).click()
      await page.getByRole('menuitem', { name: 'New subprocess' }).click()
      await page.getByRole('dialog').getByRole('textbox').fill(name)
      await page.keyboard.press('Enter')
      await tab(name).and(page.locator('[aria-selected=true]')).waitFor()
      await page.getByRole('dialog').waitFor({ state: 'hidden' })
    },

    async showTab(name: string): Promise<void> {
      await tab(name).click()
      await tab(name).and(page.locator('[aria-selected=true]')).waitFor()
    },
  }
}
