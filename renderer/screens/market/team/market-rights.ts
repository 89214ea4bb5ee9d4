import type { MarketMember, TeamMarket } from '@/api/console/market-teams'
import { PUBLIC_MARKET } from '../market-terms'

type Standing = Pick<TeamMarket, 'userType' | 'marketType'>

/** Renaming, describing and dissolving. */
export const mayChangeMarket = ({ userType, marketType }: Standing) =>
  userType === 'owner' && marketType !== PUBLIC_MARKET

export const mayManageMembers = ({ userType }: Standing) => userType === 'owner' || userType === 'admin'

export const isRemovable = ({ userType }: MarketMember, { marketType }: Standing) =>
  userType !== 'owner' && !(userType === 'admin' && marketType === PUBLIC_MARKET)
