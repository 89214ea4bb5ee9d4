import type { Dialog, MessageBoxOptions, OpenDialogOptions, SaveDialogOptions } from 'electron'
import { BrowserWindow } from './browser-window'
import { buildFileChooserHtml, LIST_FOLDER, listFolder, resolveStartPath } from './file-chooser'
import { escapeHtml, openSystemPanel } from './panel'
import { getCentredBounds } from './screen'

/** Shows a dialog. Resolves to the value of the clicked button, or to undefined if the dialog was closed. */
async function showDialog(title: string, height: number, body: string): Promise<unknown> {
  let resolveAnswer: (answer: unknown) => void = () => {}
  const answer = new Promise((resolve) => (resolveAnswer = resolve))
  const { page, show } = await openSystemPanel('box', getCentredBounds(480, height), (value, folder) =>
    value === LIST_FOLDER ? listFolder(String(folder)) : resolveAnswer(value),
  )
  page.on('close', () => resolveAnswer(undefined))
  await show(title, body)
  return answer.finally(() => page.close())
}

/** The arguments of Electron's dialog functions. The first one, the parent window, is optional. */
type DialogArguments<Options> = [options: Options] | [parent: unknown, options: Options]

function optionsOf<Options>(args: DialogArguments<Options>): Options {
  return args.length === 2 ? args[1] : args[0]
}

function throwIfCovered(args: DialogArguments<unknown>): void {
  if (args.length === 1 && BrowserWindow.getAllWindows().some((window) => window.coversDialogs())) {
    throw new Error('Without a parent this dialog opens behind a window that is always on top.')
  }
}

async function choosePaths(
  args: DialogArguments<OpenDialogOptions | SaveDialogOptions>,
  allowsSeveral: boolean,
): Promise<string[]> {
  throwIfCovered(args)
  const { title = '', defaultPath = '' } = optionsOf(args)
  const answer = await showDialog(
    title,
    460,
    buildFileChooserHtml(resolveStartPath(defaultPath), allowsSeveral),
  )
  return typeof answer === 'string' ? answer.split('\n').filter(Boolean) : []
}

type ImplementedMembers = Pick<
  Dialog,
  'showErrorBox' | 'showMessageBox' | 'showOpenDialog' | 'showSaveDialog'
>

export const dialog: ImplementedMembers = {
  /**
   * Prints the error instead of opening a dialog. On Linux, Electron does the same until the application is
   * ready, and the application only calls this function before that.
   */
  showErrorBox: (title, content) => console.error(`${title}\n${content}`),

  async showMessageBox(...args: DialogArguments<MessageBoxOptions>) {
    throwIfCovered(args)
    const { title = '', message, detail, buttons = ['OK'], cancelId = 0 } = optionsOf(args)
    const texts = [message, detail].map((text) => (text ? `<p>${escapeHtml(text)}</p>` : ''))
    const choices = buttons.map(
      (label, index) => `<button onclick="desktopCall(${index})">${escapeHtml(label)}</button>`,
    )
    const answer = await showDialog(title, 180, `${texts.join('')}<footer>${choices.join('')}</footer>`)
    return { response: typeof answer === 'number' ? answer : cancelId, checkboxChecked: false }
  },

  async showOpenDialog(...args: DialogArguments<OpenDialogOptions>) {
    const allowsSeveral = optionsOf(args).properties?.includes('multiSelections') ?? false
    const filePaths = await choosePaths(args, allowsSeveral)
    return { canceled: filePaths.length === 0, filePaths }
  },

  async showSaveDialog(...args: DialogArguments<SaveDialogOptions>) {
    const [filePath = ''] = await choosePaths(args, false)
    return { canceled: !filePath, filePath }
  },
}
