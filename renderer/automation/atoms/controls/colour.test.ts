/*
 * Checks the conversions between text, RGB and HSV in both directions, and the two checks for user
 * input. For "#ff0104", the hue is 60 * (1 - 4) / 254 + 360 = 359.3, which is cut to 359.
 */
import { expect, test } from 'vitest'
import { hsvToRgb, isHexColor, isRgbText, parseColour, rgbToHex, rgbToHsv } from './colour'

test.each([
  ['#abc', '#AABBCC', { h: 210, s: 0.17, v: 0.8 }],
  ['255,0,0', '#FF0000', { h: 0, s: 1, v: 1 }],
  ['128, 128, 128', '#808080', { h: 0, s: 0, v: 0.5 }],
  ['#ff0104', '#FF0104', { h: 359, s: 1, v: 1 }],
  ['#027e04', '#027E04', { h: 120, s: 0.98, v: 0.49 }],
])('the colour %s is converted to the hex code %s and the HSV colour %j', (text, code, hsv) => {
  const rgb = parseColour(text)
  expect([rgbToHex(rgb), rgbToHsv(rgb)]).toEqual([code, hsv])
  // HSV values are rounded, so the way back may miss a channel by up to 3.
  hsvToRgb(hsv).forEach((channel, index) => expect(Math.abs(channel - rgb[index]!)).toBeLessThan(4))
})

test('isRgbText and isHexColor return false for incomplete or invalid colours', () => {
  expect(['255,0,0', '1, 2, 3', '1,  2,3', '256,0,0', '1,2'].filter(isRgbText)).toEqual([
    '255,0,0',
    '1, 2, 3',
  ])
  expect(['#abc', '#A0B1C2', '#abcd', 'abc', '#ggg'].filter(isHexColor)).toEqual(['#abc', '#A0B1C2'])
})
