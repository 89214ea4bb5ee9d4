// Gives the page the class `by-keyboard` while the user moves through it with Tab, so that `styles.css` can
// show a ring around the focused element. The selector `:focus-visible` isn't enough, because it also matches
// a text field that was clicked.
const { classList } = document.documentElement

addEventListener('keydown', ({ key }) => key === 'Tab' && classList.add('by-keyboard'), { capture: true })
addEventListener('pointerdown', () => classList.remove('by-keyboard'), { capture: true })
