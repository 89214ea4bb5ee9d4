import type { PickReply } from '../../../../common/picker-protocol'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import { type Operation, type Signal, type Target, watchUserInput } from './pointing'
import { describeElement } from './web-elements'

const hints = {
  keys: t('录制已暂停，按 F4 开始', 'Not recording; F4 starts'),
  rest: t(
    '把鼠标停在元素上，再从旁边的菜单选择操作；按 Esc 暂停',
    'Rest the pointer on an element, then choose an action from the menu beside it; Esc pauses',
  ),
}

/**
 * Records what the user does in the browser as actions of a flow. Most commands, such as to start the
 * recording, are sent by the client. Others are keys that the user presses in the browser.
 */
export class Recorder {
  private stopWatching = async () => {}
  /** The element under the mouse pointer, beside which the recorder shows its menu. */
  private target?: Target
  private isMenuOpen = false

  constructor(
    private readonly operation: Operation,
    private readonly send: (key: PickReply['key'], data?: object) => void,
    private readonly command: (action: string) => void,
  ) {
    operation.signal.addEventListener('abort', () => void this.stopWatching())
  }

  async obey(action: string): Promise<void> {
    switch (action) {
      case 'RECORD_LISTENING':
        await this.operation.browser.show()
        return this.watch('keys')
      case 'RECORD_START':
        await this.operation.browser.show()
        await this.watch('rest')
        return this.send('record_start')
      case 'RECORD_PAUSE':
        await this.watch('keys')
        return this.send('record_pause')
      case 'RECORD_AUTOMIC_HOVER_START':
      case 'RECORD_AUTOMIC_HOVER_END':
        this.isMenuOpen = action.endsWith('START')
        return
      case 'RECORD_AUTOMIC_END':
        if (!this.target) throw new Failure(t('鼠标下没有元素', 'There is no element under the pointer'))
        return this.send('record_success', await describeElement(this.target))
      case 'RECORD_END':
        return this.stopWatching()
    }
  }

  private async watch(mode: keyof typeof hints): Promise<void> {
    const { browser, language, signal } = this.operation
    await this.stopWatching()
    this.isMenuOpen = false
    // If the user has closed the browser, don't open it again here. It is opened when the user starts
    // recording again.
    if (!(await browser.tabs()).length) return
    const context = await browser.context()
    if (signal.aborted) return
    this.stopWatching = watchUserInput(context, { mode, hint: hints[mode][language] }, (heard) =>
      this.hear(heard),
    )
  }

  private hear({ kind, target, x, y }: Signal): void {
    if (kind === 'F4') return this.command('RECORD_START')
    if (kind === 'Escape') return this.command('RECORD_PAUSE')
    if (this.isMenuOpen) return
    if (kind === 'leave') return this.send('record_automic_draw_end')
    this.target = target
    this.send('record_automic_start', { mouse_x: x, mouse_y: y, domain: 'web' })
  }
}
