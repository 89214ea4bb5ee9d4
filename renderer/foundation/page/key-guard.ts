/**
 * Importing this module makes a page behave like a desktop window: it disables the context menu and some
 * keyboard shortcuts of the browser, such as Ctrl+R for reloading. The page's own event handlers still
 * receive all events.
 */
const blockedWithCtrl = ['s', 'j', 'r', 'f', 'g', 'p', 'u', 'z']
const alwaysBlocked = ['f3', 'f5', 'f7', 'f12', 'tab']

document.addEventListener('keydown', (event) => {
  // When the browser fills in a form automatically, it sends `keydown` events without a `key`.
  const key = (event.key ?? '').toLowerCase()
  if (alwaysBlocked.includes(key) || ((event.ctrlKey || event.metaKey) && blockedWithCtrl.includes(key))) {
    event.preventDefault()
  }
})

document.addEventListener('contextmenu', (event) => event.preventDefault())
