import { noop } from 'es-toolkit'
import type { JSHandle } from 'playwright'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import { highlightElements } from './in-page/elements'
import { type Operation, letUserClickElement, type Target } from './pointing'
import { describeElement, NOT_FOUND } from './web-elements'

/**
 * Usually, the client removes the highlight of the selected element. If it can't do so, for example because
 * it has crashed, the highlight disappears after this time.
 */
const LONGEST_MARK_MS = 600_000

function getOuterElement(element: Element): Element | undefined {
  const parent = element.parentNode
  if (parent instanceof ShadowRoot) return parent.host
  return element === document.body ? undefined : (element.parentElement ?? undefined)
}

/**
 * Lets the user select an element for a smart component, whose code is written by a language model. The user
 * can then switch to the outer or inner elements. The client uses a new connection for each of these
 * requests, so this object remembers the selected element.
 */
export class SmartPick {
  /**
   * The last element of this list is the selected one. Before it are the inner elements from which the user
   * has moved outward, so that the user can return to them.
   */
  private trail: Target[] = []
  private mark?: JSHandle<() => void>

  async obey(operation: Operation, action: string): Promise<object> {
    if (action === 'SMART_COMPONENT_PREVIOUS') {
      const outer = (await this.chosen().evaluateHandle(getOuterElement)).asElement()
      if (!outer) throw new Failure(t('已是最外层', 'This is the outermost element'))
      return this.choose([...this.trail, outer])
    }
    if (action === 'SMART_COMPONENT_NEXT') {
      if (this.trail.length > 1) return this.choose(this.trail.slice(0, -1))
      const inner = await this.chosen().evaluateHandle((element) =>
        [...(element.shadowRoot ?? element).children].find((child) => child.getClientRects().length),
      )
      const target = inner.asElement()
      if (!target) throw new Failure(t('已是最内层', 'This is the innermost element'))
      return this.choose([target])
    }
    this.trail = []
    await this.unmark()
    if (action !== 'SMART_COMPONENT_START') return {}
    return this.choose([await letUserClickElement(operation, t('要使用的元素', 'the element you want'))])
  }

  private chosen(): Target {
    const target = this.trail.at(-1)
    if (!target) throw new Failure(NOT_FOUND)
    return target
  }

  private async choose(trail: Target[]): Promise<object> {
    this.trail = trail
    await this.unmark()
    const data = await describeElement(this.chosen())
    const marked = await this.chosen().evaluateHandle((element) => [element])
    this.mark = await marked.evaluateHandle(highlightElements, LONGEST_MARK_MS)
    return data
  }

  /**
   * Removes the highlight of the selected element. This fails if the web page was closed, but then the
   * highlight has disappeared too.
   */
  private async unmark(): Promise<void> {
    await this.mark?.evaluate((remove) => remove()).catch(noop)
  }
}
