import { contains } from '../../base/contains'
import { personName } from '../../state/markets'
import type { State } from '../../state/state'

export function personOf(state: State, accountId: string) {
  const { loginName, phone } = state.accounts.get(accountId)
  return { creatorId: accountId, userName: loginName, realName: personName(state, accountId), phone }
}

export const isNamedBy = ({ realName, phone }: { realName: string; phone: string }, keyword: string) =>
  contains(realName, keyword) || contains(phone, keyword)
