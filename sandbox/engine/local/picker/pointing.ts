import { noop } from 'es-toolkit'
import type { BrowserContext, ElementHandle, Frame, Page } from 'playwright'
import { type Bilingual, type Language, t } from '../../base/language'
import { followPointer, type PointerOptions, type PointerSignal } from './in-page/pointer'
import type { SandboxBrowser } from './sandbox-browser'

/** An element in the sandbox's browser. */
export type Target = ElementHandle<Element>

export type Signal = Omit<PointerSignal, 'element'> & { target?: Target }

/** What the work on one request has to go by. */
export interface Operation {
  browser: SandboxBrowser
  language: Language
  /** Aborts when the page that asked has left. */
  signal: AbortSignal
}

/** The user has given up. */
export class Cancelled extends Error {}

/** Gives the way to stop it. A frame that goes away meanwhile fails every call, which is no matter. */
function watchFrame(frame: Frame, options: PointerOptions, heard: (signal: Signal) => void) {
  const started = frame
    .waitForLoadState('domcontentloaded')
    .then(() => frame.evaluateHandle(followPointer, options))
  let isStopped = false
  let isStarted = false
  async function listen(): Promise<void> {
    const pointer = await started
    isStarted = true
    while (!isStopped) {
      const next = await pointer.evaluateHandle((inPage) => inPage.next())
      const signal = await next.evaluate((one) => one && { kind: one.kind, x: one.x, y: one.y })
      const target = (await next.evaluateHandle((one) => one?.element)).asElement() ?? undefined
      if (!signal || isStopped) return
      heard({ ...signal, target })
    }
  }
  listen().catch(noop)
  return async () => {
    isStopped = true
    const stopped = started.then((pointer) => pointer.evaluate((inPage) => inPage.stop())).catch(noop)
    // A frame that never loads must not hold up the answer.
    if (isStarted) await stopped
  }
}

/** Follows the user through all tabs and frames, also those to come. Closing the browser counts as Escape. */
export function watchPointer(
  context: BrowserContext,
  options: PointerOptions,
  heard: (signal: Signal) => void,
) {
  const stops = new Map<Frame, () => Promise<void>>()
  const pages: Page[] = []
  const closed = () => heard({ kind: 'Escape' })
  const tabClosed = () => context.pages().length || closed()
  function attend(frame: Frame): void {
    void stops.get(frame)?.()
    stops.set(frame, watchFrame(frame, options, heard))
  }
  function attendPage(page: Page): void {
    pages.push(page.on('framenavigated', attend).on('close', tabClosed))
    page.frames().forEach(attend)
  }
  context.on('page', attendPage).on('close', closed).pages().forEach(attendPage)

  return async () => {
    context.off('page', attendPage).off('close', closed)
    for (const page of pages) page.off('framenavigated', attend).off('close', tabClosed)
    await Promise.all([...stops.values()].map((stop) => stop()))
  }
}

/** Waits for the user's Ctrl+click on what `wanted` names. */
export async function takeElement(
  { browser, language, signal }: Operation,
  wanted: Bilingual,
): Promise<Target> {
  const context = await browser.show()
  if (signal.aborted) throw new Cancelled()
  const hint = t(
    `按住 Ctrl 单击${wanted['zh-CN']}，按 Esc 退出`,
    `Ctrl+click ${wanted['en-US']}; Esc gives up`,
  )[language]
  let stop = async () => {}
  const taken = await new Promise<Target | undefined>((resolve) => {
    stop = watchPointer(context, { hint, mode: 'take' }, ({ target }) => resolve(target))
    signal.addEventListener('abort', () => resolve(undefined))
  })
  await stop()
  if (!taken) throw new Cancelled()
  return taken
}
