import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { Row } from '../../base/table'
import type { Account } from '../../state/rows/account'
import type { State } from '../../state/state'

export function getAccountByPhone({ accounts }: State, phone: string): Row<Account> {
  const account = accounts.find((row) => row.phone === phone)
  if (account) return account
  throw new Failure(t('该手机号未注册', 'This phone number is not registered'))
}

export function getAccountByLoginName({ accounts }: State, loginName: string): Row<Account> {
  const account = accounts.find((row) => row.loginName === loginName)
  if (account) return account
  throw new Failure(t('账号不存在', 'There is no such account'))
}

export function assertPhoneNotTaken({ accounts }: State, phone: string): void {
  if (!accounts.find((row) => row.phone === phone)) return
  throw new Failure(t('该手机号已注册', 'This phone number is already registered'))
}

export function assertLoginNameNotTaken({ accounts }: State, loginName: string): void {
  if (!accounts.find((row) => row.loginName === loginName)) return
  throw new Failure(t('该账号名已被使用', 'This account name is already taken'))
}
