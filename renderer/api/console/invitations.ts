import { authHttp } from '@/foundation/transport/auth-http'

export interface InviteAnswer {
  resultCode: string
  deptName?: string
  marketName?: string
  inviterName?: string
}

const post = async (path: string, inviteKey: string) =>
  (await authHttp.post<InviteAnswer>(path, { inviteKey })).data

export const getMarketInviteInfo = (key: string) =>
  post('/robot/market-invite/get-invite-info-by-invite-key', key)
export const acceptMarketInvite = (key: string) => post('/robot/market-invite/accept-invite', key)
export const getEnterpriseInviteInfo = (key: string) =>
  post('/admin/enterprise-user-manage/invite/get-invite-info-by-invite-key', key)
export const acceptEnterpriseInvite = (key: string) =>
  post('/admin/enterprise-user-manage/invite/accept-invite', key)
