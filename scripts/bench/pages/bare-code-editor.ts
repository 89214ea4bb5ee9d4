// A page with nothing but the code editor. A click on the button displays the text of the hidden field in the
// editor.
import { loadMonaco } from '@/ui/code-editor/load-monaco'

const host = document.getElementById('app')!
const source = Object.assign(document.createElement('input'), { type: 'hidden' })
const button = Object.assign(document.createElement('button'), { textContent: 'Show' })
document.body.append(source, button)

button.addEventListener('click', async () => {
  const { editor } = await loadMonaco()
  const shown = editor.create(host, {
    value: source.value,
    language: 'python',
    minimap: { enabled: false },
    scrollBeyondLastLine: false,
  })
  const scrollCodeTo = (part: number) =>
    shown.setScrollTop(part * (shown.getContentHeight() - host.clientHeight))
  Object.assign(window, { scrollCodeTo })
})
