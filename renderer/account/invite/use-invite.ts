import { getLoginStatus, userInfo, type AccountInfo } from '@/api/console/accounts'
import {
  acceptEnterpriseInvite,
  acceptMarketInvite,
  getEnterpriseInviteInfo,
  getMarketInviteInfo,
  type InviteAnswer,
} from '@/api/console/invitations'
import { useBusy } from '@/foundation/helpers/use-busy'
import { ignoreTold } from '@/foundation/page/failures'
import { useMediaQuery } from '@vueuse/core'
import { computed, shallowRef, watch } from 'vue'
import { useRoute } from 'vue-router'
import type { InviteInfo } from '../auth/invite-info'

type InviteStatus = 'init' | 'needLogin' | 'showUserInfo' | 'linkExpired' | 'joinSuccess' | 'joined'

const outcomes = new Map<string, InviteStatus>([
  ['102', 'linkExpired'],
  ['001', 'joined'],
  ['000', 'joinSuccess'],
])

const marketRequests = { info: getMarketInviteInfo, accept: acceptMarketInvite }
const enterpriseRequests = { info: getEnterpriseInviteInfo, accept: acceptEnterpriseInvite }

const unread = (inviteType: string): InviteInfo => ({
  resultCode: '',
  inviteType,
  deptName: '',
  marketName: '',
  inviterName: '',
})

/** From the link in the route's query, over the sign-in, into the market or workspace. */
export function useInvite(onJoined: () => void) {
  const route = useRoute()
  const isNarrow = useMediaQuery('(width <= 768px)')
  const { isBusy: isJoining, whileBusy } = useBusy()
  const currentStatus = shallowRef<InviteStatus>()
  const currentUser = shallowRef<AccountInfo>()
  const inviteInfo = shallowRef(unread('market'))

  /** A query without one still shows the same invitation. */
  const inviteKey = computed<string>((former) => String(route.query.inviteKey ?? former ?? ''))
  const requests = computed(() =>
    inviteInfo.value.inviteType === 'market' ? marketRequests : enterpriseRequests,
  )

  /** Answers whether the invitation is still open. */
  function apply(answer: InviteAnswer): boolean {
    inviteInfo.value = { ...inviteInfo.value, ...answer }
    const outcome = outcomes.get(answer.resultCode)
    if (outcome) currentStatus.value = outcome
    if (outcome === 'joinSuccess') onJoined()
    return !outcome
  }

  async function login(): Promise<void> {
    const key = inviteKey.value
    const user = (await getLoginStatus()) ? await userInfo() : undefined
    if (key !== inviteKey.value) return
    currentUser.value = user
    currentStatus.value = user ? 'showUserInfo' : 'needLogin'
  }

  async function toJoin(): Promise<void> {
    const key = inviteKey.value
    const answer = await requests.value.accept(key).catch(ignoreTold)
    if (key !== inviteKey.value) return
    const isOpen = !answer || apply(answer)
    // The sign-in form has finished for good; the account's card can try again.
    if (isOpen && currentStatus.value === 'needLogin') await login()
  }

  async function read(key: string): Promise<void> {
    inviteInfo.value = unread(String(route.query.inviteType ?? 'market'))
    const answer = key && (await requests.value.info(key).catch(ignoreTold))
    if (key !== inviteKey.value) return
    if (!answer) currentStatus.value = 'linkExpired'
    else if (!apply(answer)) return
    else if (isNarrow.value) currentStatus.value = 'init'
    else await login()
  }

  // The account client tells of every failure.
  watch(inviteKey, (key) => read(key).catch(ignoreTold), { immediate: true })

  return {
    isNarrow,
    isJoining,
    currentStatus,
    currentUser,
    inviteInfo,
    login: () => login().catch(ignoreTold),
    toJoin: () => whileBusy(toJoin).catch(ignoreTold),
  }
}
