/*
 * Tests the settings dialog while a fake engine answers the HTTP requests as the Axios adapter.
 * The dialog is opened at the general settings before each test. Afterwards it is closed, and
 * language and color mode are reset, because they belong to the whole page and would affect the
 * next test. The tests cover changes of theme and language, a setting that the engine refuses, and
 * tabs added by plug-ins.
 */
import axios, { type AxiosResponse, type InternalAxiosRequestConfig } from 'axios'
import { createPinia } from 'pinia'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import { getPluginContextManager } from '@/app/plugins/plugin-context'
import { i18next_default } from '@/foundation/i18n/i18n'
import { http_default } from '@/foundation/transport/http'
import { ConfigProvider, useColorTheme } from '@/ui'
import { settingCenter } from './setting-center'

/**
 * Simulates an engine without a settings file. It refuses to start the client together with the operating
 * system.
 */
async function engine(config: InternalAxiosRequestConfig): Promise<AxiosResponse> {
  const answer = { status: 200, statusText: '', headers: {}, config }
  if (config.url?.endsWith('/read')) return { ...answer, data: new Blob() }
  if (config.url?.endsWith('/get_support')) {
    return { ...answer, data: { code: '000000', data: { browsers: [] } } }
  }
  // The refusal also has the HTTP status 200. Only the code in the body, which differs from
  // 000000, marks it as a failure.
  if (config.url?.endsWith('/enable')) return { ...answer, data: { code: '400', message: 'Not allowed' } }
  return { ...answer, data: { code: '000000', data: { autostart: false } } }
}

const dialog = page.getByRole('dialog')
const switchOf = (name: string) => page.getByRole('switch', { name })

beforeEach(async () => {
  // The adapter is set before init, because an Axios instance copies the defaults at the moment it
  // is created.
  axios.defaults.adapter = engine
  http_default.init()
  http_default.resolveReadyPromise()
  await page.viewport(1000, 600)
  render(ConfigProvider, { global: { plugins: [createPinia()], stubs: { transition: false } } })
  void settingCenter.open()
  await page.getByRole('button', { name: 'General settings' }).click()
})

afterEach(async () => {
  settingCenter.close()
  await i18next_default.changeLanguage('en-US')
  useColorTheme().setColorMode('light')
})

test('if the user selects another theme or language in the settings, the page changes immediately', async () => {
  await page.getByText('Dark', { exact: true }).click()
  expect(document.documentElement.classList).toContain('dark')

  await page.getByText('English').click()
  await expect.element(page.getByText('简体中文')).toBeVisible()
  // In the open list, the arrow key moves from English to the Chinese entry and Enter selects it.
  // The pattern below then checks that texts already on the page were translated, including the
  // name of the selected theme.
  await userEvent.keyboard('{ArrowUp}{Enter}')
  await expect.element(dialog).toHaveTextContent(/设置中心.*常规设置.*外观.*深色.*显示语言.*简体中文/)

  // Enter opens the language list again, and the first Escape closes only this list. It takes a
  // second Escape to close the dialog.
  await userEvent.keyboard('{Enter}{Escape}')
  await expect.element(dialog).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(dialog).not.toBeInTheDocument()
})

test('if the engine refuses to change a setting, the switch shows the old value again', async () => {
  await expect.element(switchOf('Automatic Saving')).toBeChecked()
  await switchOf('Close Main Page').click()
  await expect.element(switchOf('Close Main Page')).toBeChecked()
  // This switch leads to the request that the fake engine refuses, unlike the one before, which
  // keeps its new value.
  await switchOf('Startup Settings').click()
  await expect.element(page.getByText('Not allowed')).toBeVisible()
  await expect.element(switchOf('Startup Settings')).not.toBeChecked()
})

test("the title of a plug-in's settings tab can be a translation key or a plain text", async () => {
  settingCenter.close()
  // Only the first title is expected to be translated. The second contains a colon and a dot,
  // which i18next by default reads as separators within a key, and must still appear in full. The
  // third must appear unchanged, too.
  const titles = ['about', 'My tools: 1.0', 'settingCenter']
  const { settings } = getPluginContextManager().getExtensions()
  titles.forEach((title, index) =>
    settings.register(`own${index}`, { id: `own${index}`, icon: '', title, content: {} }),
  )
  void settingCenter.open()
  const names = () =>
    page
      .getByRole('navigation')
      .getByRole('button')
      .elements()
      .map(({ textContent }) => textContent.trim())
  // The tabs of plug-ins come after the built-in ones, so the last three names are compared.
  await expect.poll(() => names().slice(-3)).toEqual(['About', 'My tools: 1.0', 'settingCenter'])
  settings.clear()
})
