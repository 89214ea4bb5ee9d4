/*
 * Supplies fixed sample data for desktop elements, images and points, which the sandbox cannot
 * look for. The image sample is built from the element sample and overrides its type, path and
 * pictures. Only the names, the picker type and the anchor data depend on the arguments.
 */
import type { ElementData, ImageData, PointData } from '../../../../common/picker-protocol'
import { type Language, t } from '../../base/language'

/** An image of the word "SAMPLE", as a PNG file in base64. */
const PICTURE =
  'iVBORw0KGgoAAAANSUhEUgAAAIEAAAAtAQMAAACzsJqGAAAABlBMVEVyb/////8mVNV6AAAAWElEQVR42mNgGK6A8f+D+gMP+Oz/8DEw//9BrAiQ0WDxp86CuQ/IYCBJ5HEfiSKM/4GWPu6D2H6AWBEGhscNFg/4LMAGMtBWhP8/M0SE//9jSPgQIzI8AQBOPmoDErCnZwAAAABJRU5ErkJggg=='

export const NO_DESKTOP = t(
  '沙箱无法查找桌面元素和图像，需要真实引擎',
  'The sandbox cannot look for desktop elements or images: that takes the real engine',
)

export function createSampleElement(language: Language, pickerType: string): ElementData {
  const app = t('示例程序', 'Sample application')[language]
  const window = { tag_name: 'Window', checked: true, name: app, cls: 'SampleWindow', index: 0 }
  const button = { tag_name: 'Button', checked: true, name: t('示例按钮', 'Sample')[language], index: 0 }
  // The path runs from the outside inwards, so a window pick ends before the button.
  const path = pickerType === 'WINDOW' ? [window] : [window, button]
  return { app, type: 'uia', version: '1', picker_type: pickerType, path, img: { self: PICTURE, parent: '' } }
}

/**
 * The spread must come first, or the element's values would replace these. Without an anchor, the
 * `parent` fields are empty strings, not missing.
 */
export const createSampleImage = (language: Language, hasAnchorImage: boolean): ImageData => ({
  ...createSampleElement(language, 'ELEMENT'),
  type: 'cv',
  path: '',
  img: { self: PICTURE, parent: hasAnchorImage ? PICTURE : '' },
  pos: { self_x: 100, self_y: 200, parent_x: hasAnchorImage ? 100 : '', parent_y: hasAnchorImage ? 100 : '' },
  sr: { screen_w: 1920, screen_h: 1080 },
})

export const samplePoint: PointData = { point: { x: 100, y: 200 }, picker_type: 'POINT' }
