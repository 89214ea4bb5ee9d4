import type { Row } from '../../base/table'
import type { Arguments } from '../../http/arguments'
import type { Engine } from '../../state/engine'
import { MANAGERS, notAllowed, requireMember } from '../../state/markets'
import type { MarketApp, MarketMember, MarketRole } from '../../state/rows/market'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'

export const mayOperate = ({ accountId, role }: MarketMember, app: MarketApp) =>
  MANAGERS.includes(role) || (role === 'author' && app.publisherId === accountId)

/**
 * Returns functions that read the market or app of a request. All requests about markets must use them,
 * because they also check whether the user's role permits the request.
 */
export function marketAccess({ wholeState: state, session }: Engine) {
  const memberOf = (args: Arguments, roles?: readonly MarketRole[]) =>
    requireMember(state, args.text('marketId'), session().accountId, roles)

  function appOf(args: Arguments): Row<MarketApp> {
    const { marketId } = memberOf(args)
    const app = state.marketApps.find((row) => row.id === args.text('appId') && row.marketId === marketId)
    if (!app) throw new Failure(t('该应用已下架', 'This application has been unpublished'))
    return app
  }

  function operatedAppOf(args: Arguments): Row<MarketApp> {
    const app = appOf(args)
    if (!mayOperate(memberOf(args), app)) throw notAllowed()
    return app
  }

  /**
   * Whether the user may obtain an app. For internal and secret apps, an auditor has to permit this first.
   */
  function mayUse({ id, marketId, audit, publisherId }: Row<MarketApp>): boolean {
    const { accountId, role } = requireMember(state, marketId, session().accountId)
    if (!audit || audit.securityLevel === 'green') return true
    if (MANAGERS.includes(role) || publisherId === accountId) return true
    return state.marketApplications
      .all()
      .some((row) => row.accountId === accountId && row.appId === id && row.status === 'approved')
  }

  return { memberOf, appOf, operatedAppOf, mayUse }
}
