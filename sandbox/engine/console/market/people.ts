/*
 * Turns an account id into the details shown for a person, and lets a search keyword match such
 * details by either the real name or the phone.
 */
import { matchesSearchText } from '../../base/matches-search-text'
import { getPersonName } from '../../state/markets'
import type { State } from '../../state/state'

export function getPersonDetails(state: State, accountId: string) {
  const { loginName, phone } = state.accounts.get(accountId)
  return { creatorId: accountId, userName: loginName, realName: getPersonName(state, accountId), phone }
}

export const matchesNameOrPhone = (
  { realName, phone }: { realName: string; phone: string },
  keyword: string,
) => matchesSearchText(realName, keyword) || matchesSearchText(phone, keyword)
