/*
 * Holds the limits, text keys and labels that the market screens share. The tables translate
 * values of the API types into text keys, and satisfies makes the compiler reject a table that
 * lacks one of these values.
 */
import type { ApplicationStatus, SecurityLevel } from '@/api/console/market'
import type { MarketRole, Person } from '@/api/console/market-teams'
import type { TextKey } from '@/foundation/i18n/i18n'

export const PUBLIC_MARKET = 'public'
export const MARKET_NAME_LENGTH = 20
export const MARKET_DESCRIPTION_LENGTH = 500

export const marketRoleText = {
  owner: 'market.user.owner',
  admin: 'market.user.admin',
  author: 'market.user.developer',
  acquirer: 'market.user.common',
} as const satisfies Record<MarketRole, TextKey>

export const applicationStatusText = {
  pending: 'market.status.pending',
  rejected: 'market.status.rejected',
  approved: 'market.status.approved',
  canceled: 'market.status.canceled',
} as const satisfies Record<ApplicationStatus, TextKey>

export const securityLevelText = {
  green: 'market.security.public',
  yellow: 'market.security.internal',
  red: 'market.security.secret',
} as const satisfies Record<SecurityLevel, TextKey>

/** Users can run copies of shared robots with this security level, but can't edit them. */
export const restrictedSecurityLevel: SecurityLevel = 'red'

/**
 * An empty string is replaced just like a missing value: the name Ann without a phone number gives
 * Ann(--).
 */
export const formatPersonLabel = ({ realName, phone }: Person) => `${realName || '--'}(${phone || '--'})`
