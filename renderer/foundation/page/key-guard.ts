/**
 * Import this file to make a page behave like a desktop program. It disables the browser's context menu and
 * some of the browser's keyboard shortcuts, such as Ctrl+R for reloading. The page's own event handlers still
 * receive all events.
 */
const blockedWithCtrl = ['s', 'j', 'r', 'f', 'g', 'p', 'u', 'z']
const alwaysBlocked = ['f3', 'f5', 'f7', 'f12', 'tab']

document.addEventListener('keydown', (event) => {
  // `event.key` is missing if the browser itself has sent the event, because it has filled in a form
  // automatically.
  const key = (event.key ?? '').toLowerCase()
  if (alwaysBlocked.includes(key) || ((event.ctrlKey || event.metaKey) && blockedWithCtrl.includes(key))) {
    event.preventDefault()
  }
})

document.addEventListener('contextmenu', (event) => event.preventDefault())
