import { Failure } from '../../base/failure'
import type { Row } from '../../base/table'
import type { Account } from '../../state/rows/account'
import type { State } from '../../state/state'

export function accountOfPhone({ accounts }: State, phone: string): Row<Account> {
  const account = accounts.find((row) => row.phone === phone)
  if (account) return account
  throw new Failure({ 'zh-CN': '该手机号未注册', 'en-US': 'This phone number is not registered' })
}

export function accountOfLoginName({ accounts }: State, loginName: string): Row<Account> {
  const account = accounts.find((row) => row.loginName === loginName)
  if (account) return account
  throw new Failure({ 'zh-CN': '账号不存在', 'en-US': 'There is no such account' })
}

export function refuseTakenPhone({ accounts }: State, phone: string): void {
  if (!accounts.find((row) => row.phone === phone)) return
  throw new Failure({ 'zh-CN': '该手机号已注册', 'en-US': 'This phone number is already registered' })
}

export function refuseTakenLoginName({ accounts }: State, loginName: string): void {
  if (!accounts.find((row) => row.loginName === loginName)) return
  throw new Failure({ 'zh-CN': '该账号名已被使用', 'en-US': 'This account name is already taken' })
}
