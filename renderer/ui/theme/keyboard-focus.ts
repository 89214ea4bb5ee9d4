// Marks the page while its user moves by keyboard, for the focus ring in styles.css. `:focus-visible` alone
// doesn't tell: it matches a text field that was clicked, too.
const { classList } = document.documentElement

addEventListener('keydown', ({ key }) => key === 'Tab' && classList.add('by-keyboard'), { capture: true })
addEventListener('pointerdown', () => classList.remove('by-keyboard'), { capture: true })
