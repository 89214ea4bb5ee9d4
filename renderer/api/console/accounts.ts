import { authHttp } from '@/foundation/transport/auth-http'
import type { RequestOptions } from '@/foundation/transport/envelope'

/** A workspace to which the user's account belongs. */
export interface Tenant {
  id: string
  name: string
  /** The type of the workspace: `personal`, `professional` or `enterprise`. */
  tenantType?: string
}

/** The account that is signed in. */
export interface AccountInfo {
  name: string
  loginName: string
  phone: string
}

export type LoginType = 'PASSWORD' | 'CODE'
export type CodeScene = 'login' | 'register' | 'set_password'

interface Credentials {
  phone?: string
  loginName?: string
  password?: string
  captcha?: string
  loginType: LoginType
  scene: CodeScene
  platform: string
}

interface Registration {
  loginName?: string
  phone?: string
  password?: string
  confirmPassword?: string
  captcha?: string
  agreement?: boolean
}

interface PasswordChange {
  loginName?: string
  phone?: string
  oldPassword?: string
  newPassword?: string
  confirmPassword?: string
}

interface NewPassword {
  password?: string
  confirmPassword?: string
  tempToken: string
}

const get = async <Data>(path: string, query?: object, options?: RequestOptions) =>
  (await authHttp.get<Data>(`/rpa-auth/${path}`, query, options)).data
const post = async <Data>(path: string, body?: object) =>
  (await authHttp.post<Data>(`/rpa-auth/${path}`, body)).data
const postQuery = async <Data>(path: string, query: object, options?: RequestOptions) =>
  (await authHttp.postparams<Data>(`/rpa-auth/${path}`, query, options)).data

export const getLoginStatus = (options?: RequestOptions) => get<boolean>('login-status', undefined, options)
export const userInfo = () => get<AccountInfo>('user/info')
export const logout = () => post<void>('logout')

/**
 * Checks the password or code that the user has entered. Resolves to a temporary token. This token identifies
 * the account until the user has chosen a workspace.
 */
export const preAuthenticate = (credentials: Credentials) => post<string>('pre-authenticate', credentials)
export const registerUser = (registration: Registration) => post<string>('register', registration)
export const changePassword = (change: PasswordChange) => post<string>('password/change', change)
export const setUserPassword = (password: NewPassword) => post<void>('password/set', password)

/**
 * Resolves to true if the user must set a new password before signing in. This is necessary after an upgrade
 * of the server.
 */
export const getUserHistory = (phone?: string) => get<boolean>('user/history', { phone })
export const checkUserExist = (phone: string) => get<boolean>('user/exist', { phone })
export const requestVerificationCode = (phone: string, purpose: CodeScene): Promise<void> =>
  postQuery<void>('verification-code/send', { phone, scene: purpose })

/**
 * Returns the workspaces of the account that `tempToken` identifies. Without this token, returns the
 * workspaces of the account that is signed in.
 */
export async function getTenantList(tempToken?: string, options?: RequestOptions): Promise<Tenant[]> {
  const tenants = await get<Tenant[]>('tenant/list', { tempToken }, options)
  return tenants.map((tenant) => ({
    ...tenant,
    // Convert the id to a string, because it is compared with a stored id, which is a string.
    id: String(tenant.id ?? ''),
    name: tenant.name ?? '',
    // The server has several types of enterprise workspaces, such as `enterprise_pro`. The client treats all
    // of them in the same way.
    tenantType: tenant.tenantType?.includes('enterprise_') ? 'enterprise' : tenant.tenantType,
  }))
}

export const loginTenant = (choice: { tenantId: string; tempToken: string }) =>
  postQuery<void>('login', choice)
export const requestTenantSwitch = (choice: { tenantId: string }, options?: RequestOptions) =>
  postQuery<void>('tenant/switch', choice, options)
