/**
 * Converts colours between text, RGB and HSV, with RGB in the middle: `parseColour` reads a text,
 * and the other functions convert from or to its result. Parsing doesn't validate, so a text from
 * the user should pass `isHexColor` or `isRgbText` first. RGB channels are whole numbers from 0 to
 * 255.
 */
export type Rgb = [red: number, green: number, blue: number]

/** A colour as hue (`h`, in degrees), saturation (`s`, from 0 to 1) and brightness (`v`, from 0 to 1). */
export interface Hsv {
  h: number
  s: number
  v: number
}

// prettier-ignore
export const colourPalette = [
  '#ff7e79', '#fefe7f', '#00ff81', '#007ffe', '#ff80c0', '#ff0104', '#00fcff', '#847cc2', '#fe00fe', '#7e0101',
  '#fc7f01', '#027e04', '#65b2f3', '#f9b714', '#068081', '#8305a1', '#b0cf29', '#0bfa49', '#9e255e', '#ffffff',
]

export const isHexColor = (text: string) => /^#([\da-f]{3}){1,2}$/i.test(text)

export const isRgbText = (text: string) =>
  /^\d{1,3}(,\s?\d{1,3}){2}$/.test(text) && parseColour(text).every((channel) => channel <= 255)

export const rgbToHex = (rgb: Rgb) =>
  `#${rgb.map((channel) => channel.toString(16).padStart(2, '0')).join('')}`.toUpperCase()

function hexToRgb(text: string): Rgb {
  // The short form has one digit for each channel, and each is doubled: "#abc" becomes "aabbcc".
  const digits = text.length === 4 ? text.slice(1).replace(/./g, '$&$&') : text.slice(1)
  // Digits that can't be parsed give NaN, which becomes 0.
  const channel = (start: number) => parseInt(digits.slice(start, start + 2), 16) || 0
  return [channel(0), channel(2), channel(4)]
}

/**
 * Converts a text to a colour. The text is a code such as "#ff0104", or three numbers separated by commas.
 */
export function parseColour(text: string): Rgb {
  if (text.includes('#')) return hexToRgb(text)
  const [red = 0, green = 0, blue = 0] = text.split(',').map(Number)
  return [red, green, blue]
}

function hueOf([red, green, blue]: Rgb, max: number, spread: number): number {
  if (spread === 0) return 0
  // If blue exceeds green, the first term is negative, and 360 moves it back into the range of a
  // hue.
  if (max === red) return (60 * (green - blue)) / spread + (green < blue ? 360 : 0)
  return max === green ? (60 * (blue - red)) / spread + 120 : (60 * (red - green)) / spread + 240
}

export function rgbToHsv(rgb: Rgb): Hsv {
  const max = Math.max(...rgb)
  const spread = max - Math.min(...rgb)
  const twoDecimals = (share: number) => Number(share.toFixed(2))
  // For black, `max` is 0, so `s` becomes 0 without the division 0 / 0.
  return {
    h: Math.floor(hueOf(rgb, max, spread)),
    s: max && twoDecimals(spread / max),
    v: twoDecimals(max / 255),
  }
}

export function hsvToRgb({ h, s, v }: Hsv): Rgb {
  // Each channel follows the same curve, shifted by its offset. For pure red (`h` 0, `s` 1, `v`
  // 1), the sectors are 5, 3 and 1, the limited values 0, 1 and 1, and the result is 255, 0, 0.
  const channel = (offset: number) => {
    const sector = (offset + h / 60) % 6
    return Math.round(255 * v * (1 - s * Math.max(0, Math.min(sector, 4 - sector, 1))))
  }
  return [channel(5), channel(3), channel(1)]
}
