import { t, type TextKey } from '@/foundation/i18n/i18n'

export const LOCAL_SOURCE = '本地'

/**
 * Translation keys for the places from which a robot can come, such as a market. The server always returns
 * the names of these places in Chinese.
 */
const sourceTexts = new Map<string, TextKey>([
  [LOCAL_SOURCE, 'robotList.source.local'],
  ['官方市场', 'robotList.source.officialMarket'],
  ['企业市场', 'robotList.source.enterpriseMarket'],
  ['部署', 'robotList.source.deployed'],
])

export function translateRobotOrigin(sourceName: string): string | undefined {
  const key = sourceTexts.get(sourceName)
  return key && t(key)
}
