import { chromium, type Locator } from 'playwright'
import type { clientOf } from '../sandbox/engine/client-of.ts'
import type { PickerScript } from '../sandbox/engine/local/picker/scripted-answers.ts'

type Service = Pick<ReturnType<typeof clientOf>, 'post'>

/** Determines which messages the element picker sends when it gets the next request. */
export const scriptPicker = (service: Service, script: PickerScript) =>
  service.post('/test/picker/script', script)

/**
 * Connects to the sandbox's browser, and returns functions that select elements in its pages like a user. The
 * engine must have been started with the environment variable `QUORVIX_TEST_CONTROLS`.
 */
export async function pickerUser(service: Service) {
  const browser = await chromium.connectOverCDP(await service.post<string>('/test/picker/browser', {}))
  const tabs = () => browser.contexts().flatMap((context) => context.pages())
  const page = tabs().at(-1)!

  /**
   * Waits until the element picker is active in the frame that contains an element, and returns the element's
   * locator. An active picker adds a `quorvix-picker` element to each frame.
   */
  async function waitForPicker(mode: string, element: string | Locator): Promise<Locator> {
    const locator = typeof element === 'string' ? page.locator(element).first() : element
    const frame = await (await locator.elementHandle())?.ownerFrame()
    await frame?.locator(`quorvix-picker${mode}`).first().waitFor({ state: 'attached' })
    return locator
  }

  return {
    page,
    tabs,
    pick: async (element: string | Locator) =>
      (await waitForPicker('[data-mode=take]', element)).click({ modifiers: ['Control'] }),
    /**
     * Moves the mouse pointer to an element without clicking, so that the recorder selects the element.
     */
    pointAt: async (element: string | Locator) => (await waitForPicker('[data-mode=rest]', element)).hover(),
    async press(key: 'Escape' | 'F4'): Promise<void> {
      await waitForPicker(key === 'F4' ? '[data-mode=keys]' : ':not([data-mode=keys])', 'body')
      await page.keyboard.press(key)
    },
  }
}
