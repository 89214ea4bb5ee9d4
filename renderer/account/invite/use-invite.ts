import { getLoginStatus, userInfo, type AccountInfo } from '@/api/console/accounts'
import {
  acceptEnterpriseInvite,
  acceptMarketInvite,
  getEnterpriseInviteInfo,
  getMarketInviteInfo,
  type InviteAnswer,
} from '@/api/console/invitations'
import { useBusy } from '@/foundation/helpers/use-busy'
import { rethrowUnlessReported } from '@/foundation/page/failures'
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

const createEmptyInfo = (inviteType: string): InviteInfo => ({
  resultCode: '',
  inviteType,
  deptName: '',
  marketName: '',
  inviterName: '',
})

/**
 * Manages how a user accepts an invitation: reads the invitation from the URL, lets the user sign in if
 * necessary, and adds the user to the team market or workspace.
 */
export function useInvite(onJoined: () => void) {
  const route = useRoute()
  const isNarrow = useMediaQuery('(width <= 768px)')
  const { isBusy: isJoining, whileBusy } = useBusy()
  const currentStatus = shallowRef<InviteStatus>()
  const currentUser = shallowRef<AccountInfo>()
  const inviteInfo = shallowRef(createEmptyInfo('market'))

  /**
   * Identifies the invitation. The URL of the page contains this key. If the URL changes and contains no key
   * any more, the last key is still used.
   */
  const inviteKey = computed<string>((former) => String(route.query.inviteKey ?? former ?? ''))
  const requests = computed(() =>
    inviteInfo.value.inviteType === 'market' ? marketRequests : enterpriseRequests,
  )

  /**
   * Displays the result that the server has returned, for instance that the invitation has expired. Returns
   * whether the user can still accept the invitation.
   */
  function applyResponse(answer: InviteAnswer): boolean {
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
    const answer = await requests.value.accept(key).catch(rethrowUnlessReported)
    if (key !== inviteKey.value) return
    const isOpen = !answer || applyResponse(answer)
    // The user has signed in, but couldn't join. The sign-in form can't be used a second time. So call
    // `login`, which now displays the user's account with a button to try again.
    if (isOpen && currentStatus.value === 'needLogin') await login()
  }

  async function loadInvitation(key: string): Promise<void> {
    inviteInfo.value = createEmptyInfo(String(route.query.inviteType ?? 'market'))
    const answer = key && (await requests.value.info(key).catch(rethrowUnlessReported))
    if (key !== inviteKey.value) return
    if (!answer) currentStatus.value = 'linkExpired'
    else if (!applyResponse(answer)) return
    else if (isNarrow.value) currentStatus.value = 'init'
    else await login()
  }

  // Ignore failures here, because the HTTP client has already displayed an error message.
  watch(inviteKey, (key) => loadInvitation(key).catch(rethrowUnlessReported), { immediate: true })

  return {
    isNarrow,
    isJoining,
    currentStatus,
    currentUser,
    inviteInfo,
    login: () => login().catch(rethrowUnlessReported),
    toJoin: () => whileBusy(toJoin).catch(rethrowUnlessReported),
  }
}
