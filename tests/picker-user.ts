import { chromium, type Locator } from 'playwright'
import type { clientOf } from '../sandbox/engine/client-of.ts'
import type { PickerScript } from '../sandbox/engine/local/picker/scripted-answers.ts'

type Service = Pick<ReturnType<typeof clientOf>, 'post'>

/** Takes the place of the picker's answer to its next request. */
export const scriptPicker = (service: Service, script: PickerScript) =>
  service.post('/test/picker/script', script)

/** Someone who sits before the sandbox's browser. It takes the test controls. */
export async function pickerUser(service: Service) {
  const browser = await chromium.connectOverCDP(await service.post<string>('/test/picker/browser', {}))
  const tabs = () => browser.contexts().flatMap((context) => context.pages())
  const page = tabs().at(-1)!

  /** Each frame has a layer of its own while the picker listens there. */
  async function once(mode: string, element: string | Locator): Promise<Locator> {
    const locator = typeof element === 'string' ? page.locator(element).first() : element
    const frame = await (await locator.elementHandle())?.ownerFrame()
    await frame?.locator(`quorvix-picker${mode}`).first().waitFor({ state: 'attached' })
    return locator
  }

  return {
    page,
    tabs,
    pick: async (element: string | Locator) =>
      (await once('[data-mode=take]', element)).click({ modifiers: ['Control'] }),
    /** Rests the pointer there, for the recorder. */
    pointAt: async (element: string | Locator) => (await once('[data-mode=rest]', element)).hover(),
    async press(key: 'Escape' | 'F4'): Promise<void> {
      await once(key === 'F4' ? '[data-mode=keys]' : ':not([data-mode=keys])', 'body')
      await page.keyboard.press(key)
    },
  }
}
