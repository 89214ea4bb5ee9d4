import type { MarketMember, TeamMarket } from '@/api/console/market-teams'
import { PUBLIC_MARKET } from '../market-terms'

type Membership = Pick<TeamMarket, 'userType' | 'marketType'>

/** Returns whether a user may rename and dissolve a team market, and change its description. */
export const mayChangeMarket = ({ userType, marketType }: Membership) =>
  userType === 'owner' && marketType !== PUBLIC_MARKET

export const mayManageMembers = ({ userType }: Membership) => userType === 'owner' || userType === 'admin'

export const mayRemoveMember = ({ userType }: MarketMember, { marketType }: Membership) =>
  userType !== 'owner' && !(userType === 'admin' && marketType === PUBLIC_MARKET)
