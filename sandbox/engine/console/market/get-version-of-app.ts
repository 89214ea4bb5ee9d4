/*
 * Looks up one version of an app by its number among the versions that the market offers, and
 * throws a Failure instead of returning undefined if there is none.
 */
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import { getOfferedVersions } from '../../state/market-apps'
import type { MarketApp } from '../../state/rows/market'
import type { RobotVersion } from '../../state/rows/robot-version'
import type { State } from '../../state/state'

export function getVersionOfApp(state: State, app: MarketApp, versionNumber: number): RobotVersion {
  const found = getOfferedVersions(state, app).find(({ version }) => version === versionNumber)
  if (!found) throw new Failure(t('市场中没有该版本', 'The market does not offer this version'))
  return found
}
