import type { ElementData, ImageData, PointData, WebPath } from '@common/picker-protocol'
import { isPlainObject } from 'es-toolkit'
import { parseJson } from '@/foundation/helpers/parse-json'

export const isElementData = (value: unknown): value is ElementData =>
  isPlainObject(value) && Boolean(value.app)

export const isPointData = (value: unknown): value is PointData =>
  isPlainObject(value) &&
  [value.point?.x, value.point?.y].every((measure) => Number.isFinite(parseFloat(measure)))

export const isImageData = (value: unknown): value is ImageData => isPlainObject(value)

/**
 * Parses the data of an element on the screen, which the server stores as JSON text. Returns undefined if the
 * text is damaged.
 */
export function parseElementData(text: string): ElementData | undefined {
  const stored = parseJson(text)
  return isPlainObject(stored) ? { app: '', type: '', ...stored } : undefined
}

export const getWebPath = ({ type, path }: Pick<ElementData, 'type' | 'path'>): WebPath | undefined =>
  type === 'web' && !Array.isArray(path) ? path : undefined
