import { noop } from 'es-toolkit'
import type { BrowserContext, ElementHandle, Frame, Page } from 'playwright'
import { type Bilingual, type Language, t } from '../../base/language'
import { reportPointer, type PointerOptions, type PointerSignal } from './in-page/pointer'
import type { SandboxBrowser } from './sandbox-browser'

/** An element of a web page that is open in the sandbox's browser. */
export type Target = ElementHandle<Element>

export type Signal = Omit<PointerSignal, 'element'> & { target?: Target }

/**
 * Everything that the engine needs to let the user select an element on the screen. There is one such object
 * for each connection of the client.
 */
export interface Operation {
  browser: SandboxBrowser
  language: Language
  /** Aborted when the client closes its connection, because then nobody waits for the result any more. */
  signal: AbortSignal
}

/** Thrown if the user cancels the selection of an element, or if the client closes its connection. */
export class Cancelled extends Error {}

/**
 * Calls `onSignal` for everything that the user does with the mouse or keyboard in one frame of a web page,
 * until the returned function is called. All errors are ignored, because they only mean that the frame was
 * removed from the page.
 */
function watchFrame(frame: Frame, options: PointerOptions, onSignal: (signal: Signal) => void) {
  const started = frame
    .waitForLoadState('domcontentloaded')
    .then(() => frame.evaluateHandle(reportPointer, options))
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
      onSignal({ ...signal, target })
    }
  }
  listen().catch(noop)
  return async () => {
    isStopped = true
    const stopped = started.then((pointer) => pointer.evaluate((inPage) => inPage.stop())).catch(noop)
    // `stopped` only resolves after the frame has finished loading. If the frame is still loading, this may
    // never happen, so don't wait for it.
    if (isStarted) await stopped
  }
}

/**
 * Calls `onSignal` for everything that the user does with the mouse or keyboard in the browser, until the
 * returned function is called. This includes tabs and frames that are opened later. If the user closes the
 * browser, this is reported like the key Escape.
 */
export function watchUserInput(
  context: BrowserContext,
  options: PointerOptions,
  onSignal: (signal: Signal) => void,
): () => Promise<void> {
  const stops = new Map<Frame, () => Promise<void>>()
  const pages: Page[] = []
  const closed = () => onSignal({ kind: 'Escape' })
  const tabClosed = () => context.pages().length || closed()
  function watchNewFrame(frame: Frame): void {
    void stops.get(frame)?.()
    stops.set(frame, watchFrame(frame, options, onSignal))
  }
  function watchNewPage(page: Page): void {
    pages.push(page.on('framenavigated', watchNewFrame).on('close', tabClosed))
    page.frames().forEach(watchNewFrame)
  }
  context.on('page', watchNewPage).on('close', closed).pages().forEach(watchNewPage)

  return async () => {
    context.off('page', watchNewPage).off('close', closed)
    for (const page of pages) page.off('framenavigated', watchNewFrame).off('close', tabClosed)
    await Promise.all([...stops.values()].map((stop) => stop()))
  }
}

/**
 * Asks the user to click an element while holding Ctrl, and resolves to this element. `wanted` tells the user
 * which element to click.
 */
export async function letUserClickElement(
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
    stop = watchUserInput(context, { hint, mode: 'take' }, ({ target }) => resolve(target))
    signal.addEventListener('abort', () => resolve(undefined))
  })
  await stop()
  if (!taken) throw new Cancelled()
  return taken
}
