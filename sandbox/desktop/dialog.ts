import type { Dialog, MessageBoxOptions, OpenDialogOptions, SaveDialogOptions } from 'electron'
import { BrowserWindow } from './browser-window'
import { fileChooser, LIST, listFolder, startOf } from './file-chooser'
import { escapeHtml, openPanel } from './panel'
import { centred } from './screen'

/** Shows a box until one of its buttons gives the answer; nothing when the box is closed. */
async function ask(title: string, height: number, body: string): Promise<unknown> {
  let answered: (answer: unknown) => void = () => {}
  const answer = new Promise((resolve) => (answered = resolve))
  const { page, show } = await openPanel('box', centred(480, height), (given, folder) =>
    given === LIST ? listFolder(String(folder)) : answered(given),
  )
  page.on('close', () => answered(undefined))
  await show(title, body)
  return answer.finally(() => page.close())
}

/** With a window first, as its parent, or without. */
type Shown<Options> = [options: Options] | [parent: unknown, options: Options]

function optionsOf<Options>(shown: Shown<Options>): Options {
  return shown.length === 2 ? shown[1] : shown[0]
}

function refuseIfCovered(shown: Shown<unknown>): void {
  if (shown.length === 1 && BrowserWindow.getAllWindows().some((window) => window.covers())) {
    throw new Error('Without a parent this dialog opens behind a window that is always on top.')
  }
}

async function choosePaths(
  shown: Shown<OpenDialogOptions | SaveDialogOptions>,
  severalAllowed: boolean,
): Promise<string[]> {
  refuseIfCovered(shown)
  const { title = '', defaultPath = '' } = optionsOf(shown)
  const answer = await ask(title, 460, fileChooser(startOf(defaultPath), severalAllowed))
  return typeof answer === 'string' ? answer.split('\n').filter(Boolean) : []
}

type Calls = Pick<Dialog, 'showErrorBox' | 'showMessageBox' | 'showOpenDialog' | 'showSaveDialog'>

export const dialog: Calls = {
  /** Comes before there are windows, where Electron writes to the console too. */
  showErrorBox: (title, content) => console.error(`${title}\n${content}`),

  async showMessageBox(...shown: Shown<MessageBoxOptions>) {
    refuseIfCovered(shown)
    const { title = '', message, detail, buttons = ['OK'], cancelId = 0 } = optionsOf(shown)
    const texts = [message, detail].map((text) => (text ? `<p>${escapeHtml(text)}</p>` : ''))
    const choices = buttons.map(
      (label, index) => `<button onclick="desktopCall(${index})">${escapeHtml(label)}</button>`,
    )
    const answer = await ask(title, 180, `${texts.join('')}<footer>${choices.join('')}</footer>`)
    return { response: typeof answer === 'number' ? answer : cancelId, checkboxChecked: false }
  },

  async showOpenDialog(...shown: Shown<OpenDialogOptions>) {
    const severalAllowed = optionsOf(shown).properties?.includes('multiSelections') ?? false
    const filePaths = await choosePaths(shown, severalAllowed)
    return { canceled: filePaths.length === 0, filePaths }
  },

  async showSaveDialog(...shown: Shown<SaveDialogOptions>) {
    const [filePath = ''] = await choosePaths(shown, false)
    return { canceled: !filePath, filePath }
  },
}
