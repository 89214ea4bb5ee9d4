import { afterEach, expect, test } from 'vitest'
import { render } from 'vitest-browser-vue'
import { useColorTheme } from '@/ui'
import PageLayout from './PageLayout.vue'

const { colorMode, colorTheme, setColorMode } = useColorTheme()

afterEach(() => setColorMode('light'))

test('if the user has selected the dark theme, the sign-in page is still light', async () => {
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
