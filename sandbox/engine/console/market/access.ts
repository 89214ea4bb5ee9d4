import type { Row } from '../../base/table'
import type { Arguments } from '../../http/arguments'
import type { Engine } from '../../state/engine'
import { MANAGER_ROLES, createNotAllowedError, requireMember } from '../../state/markets'
import type { MarketApp, MarketMember, MarketRole } from '../../state/rows/market'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'

export const canManageApp = ({ accountId, role }: MarketMember, app: MarketApp) =>
  MANAGER_ROLES.includes(role) || (role === 'author' && app.publisherId === accountId)

/**
 * Returns functions that find the team market or the shared robot that a request is about. They also check
 * whether the user's role permits the request, so all requests about markets must use them.
 */
export function createMarketAccess({ wholeState: state, session }: Engine) {
  const getMember = (args: Arguments, roles?: readonly MarketRole[]) =>
    requireMember(state, args.text('marketId'), session().accountId, roles)

  function getApp(args: Arguments): Row<MarketApp> {
    const { marketId } = getMember(args)
    const app = state.marketApps.find((row) => row.id === args.text('appId') && row.marketId === marketId)
    if (!app) throw new Failure(t('该应用已下架', 'This application has been unpublished'))
    return app
  }

  function getManagedApp(args: Arguments): Row<MarketApp> {
    const app = getApp(args)
    if (!canManageApp(getMember(args), app)) throw createNotAllowedError()
    return app
  }

  /**
   * Whether the user may get a copy of a shared robot. If the robot is internal or secret, an auditor has to
   * permit this first.
   */
  function canObtainApp({ id, marketId, audit, publisherId }: Row<MarketApp>): boolean {
    const { accountId, role } = requireMember(state, marketId, session().accountId)
    if (!audit || audit.securityLevel === 'green') return true
    if (MANAGER_ROLES.includes(role) || publisherId === accountId) return true
    return state.marketApplications
      .all()
      .some((row) => row.accountId === accountId && row.appId === id && row.status === 'approved')
  }

  return { getMember, getApp, getManagedApp, canObtainApp }
}
