/*
 * Renders ConfigProvider in a browser and checks what the user gets from it: translated texts,
 * computed colours and toasts. Language and colour mode outlive a test, so they are set back to
 * English and light after each one. The toast tests depend on real time and real fading, so their
 * waits and durations belong together.
 */
import { i18next_default } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { Empty } from 'ant-design-vue'
import dayjs from 'dayjs'
import { afterEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { defineComponent, h, nextTick } from 'vue'
import { useColorTheme } from '../theme/color-theme'
import ConfigProvider from './ConfigProvider.vue'

afterEach(async () => {
  await i18next_default.changeLanguage('en-US')
  useColorTheme().setColorMode('light')
})

const Page = defineComponent(() => () => [
  h(Empty),
  h('p', { class: 'text-text bg-bg-elevated' }, dayjs('2026-03-01').format('MMMM')),
])

test('if the language or colour theme changes, ConfigProvider updates the texts and colours of the page', async () => {
  // Page formats the month with dayjs, which isn't reactive. The key changes with the dayjs
  // locale, so Vue creates Page anew and the month is formatted again.
  const screen = render(ConfigProvider, { slots: { default: () => h(Page, { key: dayjs.locale() }) } })
  await expect.element(screen.getByText('March')).toBeVisible()
  await expect.element(screen.getByText('No data')).toBeVisible()

  await i18next_default.changeLanguage('zh-CN')
  await expect.element(screen.getByText('三月')).toBeVisible()
  await expect.element(screen.getByText('暂无数据')).toBeVisible()

  // The computed style is a live object, so the same `style` shows the dark colours below without
  // being read again.
  const style = getComputedStyle(screen.getByText('三月').element())
  expect([style.color, style.backgroundColor]).toEqual(['rgba(0, 0, 0, 0.85)', 'rgb(255, 255, 255)'])
  useColorTheme().setColorMode('dark')
  expect([style.color, style.backgroundColor]).toEqual(['rgb(255, 255, 255)', 'rgb(29, 29, 29)'])
})

test('if an error message is repeated, the visible toast stays longer, and no second toast appears', async () => {
  render(ConfigProvider)
  void message.error('No network', 1)
  await expect.element(page.getByText('No network')).toBeVisible()
  await new Promise((resolve) => setTimeout(resolve, 700))
  void message.error('No network', 1)
  void message.warning('No network', 1)
  await expect.poll(() => page.getByText('No network').elements()).toHaveLength(2)
  // 1400 ms have now passed since the first error, which was to last 1 second. It is still there
  // only if the repetition at 700 ms prolonged it. The two elements are one error and one warning.
  await new Promise((resolve) => setTimeout(resolve, 700))
  expect(page.getByText('No network').elements()).toHaveLength(2)
})

test('if an error toast appears while the previous toast is fading out, the error toast stays visible', async () => {
  render(ConfigProvider, { global: { stubs: { 'transition-group': false } } })
  const closeFirst = message.info('Started', 0)
  await expect.element(page.getByText('Started')).toBeVisible()
  closeFirst()
  // Let the first toast begin to fade out, so that the error arrives during the animation.
  await nextTick()
  void message.error('Failed', 0)
  await expect.element(page.getByText('Started')).not.toBeInTheDocument()
  await expect.element(page.getByText('Failed')).toBeVisible()
})
