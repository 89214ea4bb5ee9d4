import { beforeEach, expect, test, vi } from 'vitest'

const system = Object.assign(new EventTarget(), {
  matches: false,
  media: '',
  onchange: null,
  addListener() {},
  removeListener() {},
})

function changeSystemTheme(matches: boolean): void {
  system.matches = matches
  system.dispatchEvent(new MediaQueryListEvent('change', { matches }))
}

/** Loads `color-theme.ts` again, as if the page had been reloaded. */
async function openPage() {
  vi.resetModules()
  return (await import('./color-theme')).useColorTheme()
}

beforeEach(() => {
  localStorage.removeItem('color_mode')
  vi.spyOn(window, 'matchMedia').mockReturnValue(system)
})

const pageIsDark = () => document.documentElement.classList.contains('dark')

test('if the colour mode is auto, the page uses the colour theme of the operating system', async () => {
  const { colorMode, colorTheme, isDark, setColorMode } = await openPage()
  expect([colorMode.value, colorTheme.value, isDark.value, pageIsDark()]).toEqual([
    'light',
    'light',
    false,
    false,
  ])

  setColorMode('auto')
  changeSystemTheme(true)
  expect([colorMode.value, colorTheme.value, isDark.value, pageIsDark()]).toEqual([
    'auto',
    'dark',
    true,
    true,
  ])
  expect((await openPage()).colorMode.value).toBe('auto')

  setColorMode('light')
  expect([colorTheme.value, pageIsDark()]).toEqual(['light', false])
})
