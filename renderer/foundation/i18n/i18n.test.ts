/*
 * Checks translate with bilingual objects, and t and lookUpText with the real language files. The
 * expectations are Chinese until the last test switches to English. It doesn't switch back, so a
 * test added after it would start in English.
 */
import { beforeAll, expect, test } from 'vitest'
import { i18next_default, setUpLanguages, t, lookUpText, translate } from './i18n'

beforeAll(setUpLanguages)

const wait = { 'zh-CN': '等待{{ count }}秒{{unit}}', 'en-US': 'Wait {{count}} s{{unit}}' }

// A string is returned as it is, even with parameters. Without parameters, placeholders stay; with
// them, a null or missing one becomes empty. "$&" must appear literally, and an object that lacks
// a language counts as no text.
test.each<[value: unknown, params: Record<string, unknown> | undefined, shown: string]>([
  ['{{count}}', { count: 1 }, '{{count}}'],
  [wait, undefined, '等待{{ count }}秒{{unit}}'],
  [wait, { count: 3, unit: null }, '等待3秒'],
  [wait, { count: '<b>$&' }, '等待<b>$&秒'],
  [{ 'zh-CN': '{{1 + 1}}|', 'en-US': '' }, {}, '|'],
  [{ 'en-US': 'only' }, undefined, ''],
  [null, undefined, ''],
  [5, undefined, ''],
])('for the value %j and the parameters %j, translate returns "%s"', (value, params, shown) => {
  expect(translate(value, params)).toBe(shown)
})

test('lookUpText returns the text in the current language, or the key if there is no text', async () => {
  expect(t('dataBacthDateSelectList.y.m.d')).toMatch(/\D/)
  // i18next returns the key itself for a missing text, and this would be noticed here.
  expect(t('dataBacthDateSelectList.y.m.d')).not.toContain('dataBacth')
  expect(t('settingCenter.aiModel.probe.errTimeout', { timeout: 60000 })).toContain('60000 ms')
  expect(lookUpText('updater', 'ok')).toBe('好')
  expect(lookUpText('complaintModal', 'fileTooLarge', { size: 5 })).toBe('文件大小不能超过 5MB')
  // The unknown key comes back without its namespace.
  expect(lookUpText('updater', 'unheard')).toBe('unheard')
  await i18next_default.changeLanguage('en-US')
  expect(lookUpText('updater', 'ok')).toBe('OK')
  expect(translate(wait, { count: 3 })).toBe('Wait 3 s')
})
