import { randomUUID } from 'node:crypto'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { State } from '../../state/state'

/**
 * Returns a temporary token for a user who has entered the right password or verification code. The next
 * request, which selects a workspace or sets a new password, has to contain this token.
 */
export function createTempToken({ tempTokens }: State, accountId: string): string {
  const token = randomUUID()
  tempTokens.set(token, accountId)
  return token
}

export function getAccountIdOfToken({ tempTokens }: State, token: string): string {
  const accountId = tempTokens.get(token)
  if (accountId) return accountId
  throw new Failure(t('登录已超时，请重新登录', 'Signing in took too long. Please start again.'))
}
