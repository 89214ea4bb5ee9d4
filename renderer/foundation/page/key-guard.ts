/**
 * Makes a page behave like a desktop window: no context menu of the browser, and none of its keys. Loading
 * this module is all there is to do; the page's own handlers still get every event.
 */
const keysWithCtrl = ['s', 'j', 'r', 'f', 'g', 'p', 'u', 'z']
const keysAlways = ['f3', 'f5', 'f7', 'f12', 'tab']

document.addEventListener('keydown', (event) => {
  // A form filled in by the browser sends events without a key.
  const key = (event.key ?? '').toLowerCase()
  if (keysAlways.includes(key) || ((event.ctrlKey || event.metaKey) && keysWithCtrl.includes(key))) {
    event.preventDefault()
  }
})

document.addEventListener('contextmenu', (event) => event.preventDefault())
