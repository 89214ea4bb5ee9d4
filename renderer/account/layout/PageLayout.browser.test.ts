import { afterEach, expect, test } from 'vitest'
import { render } from 'vitest-browser-vue'
import { useColorTheme } from '@/ui'
import PageLayout from './PageLayout.vue'

const { colorMode, colorTheme, setColorMode } = useColorTheme()

afterEach(() => setColorMode('light'))

test('is light, and leaves the theme that the user chose as it was', async () => {
  setColorMode('dark')
  const { unmount } = render(PageLayout)
  expect([colorTheme.value, colorMode.value, localStorage.getItem('color_mode')]).toEqual([
    'light',
    'dark',
    'dark',
  ])
  await unmount()
  expect(colorTheme.value).toBe('dark')
})
