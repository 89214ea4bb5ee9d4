import { randomUUID } from 'node:crypto'
import { Failure } from '../../base/failure'
import type { State } from '../../state/state'

/** Stands for an account that has proved itself, until it enters a workspace. */
export function issueToken({ tempTokens }: State, accountId: string): string {
  const token = randomUUID()
  tempTokens.set(token, accountId)
  return token
}

export function accountOfToken({ tempTokens }: State, token: string): string {
  const accountId = tempTokens.get(token)
  if (accountId) return accountId
  throw new Failure({
    'zh-CN': '登录已超时，请重新登录',
    'en-US': 'Signing in took too long. Please start again.',
  })
}
