import { expect, test } from 'vitest'
import { getThemeConfig } from './theme-config'

test.each([
  ['light', '#726fff', '#f3f3f7'],
  ['dark', 'rgba(132, 130, 254, 0.9)', 'rgba(255,255,255,0.08)'],
  ['', 'rgba(132, 130, 254, 0.9)', 'rgba(255,255,255,0.08)'],
])('getThemeConfig returns the colours and sizes for the theme "%s"', (theme, primary, fill) => {
  const { token, components } = getThemeConfig(theme)
  expect(Object.keys(token)).toHaveLength(297)
  expect(token).toMatchObject({ colorPrimary: primary, colorFillContainer: fill, spacing2xl: '32px' })
  expect(components.DatePicker.colorLink).toBe(primary)
  for (const field of ['Input', 'InputNumber', 'Select', 'DatePicker'] as const) {
    expect(components[field]).toMatchObject({ colorBgContainer: fill, lineWidth: 0 })
  }
})
