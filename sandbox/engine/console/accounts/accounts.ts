import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import { hashPassword, isCorrectPassword } from '../../base/password'
import type { Arguments } from '../../http/arguments'
import { addPersonalWorkspace } from '../../state/workspaces'
import type { ConsoleRequestGroup } from '../console-request-group'
import { getAccountByPhone, assertLoginNameNotTaken, assertPhoneNotTaken } from './find-account'
import { assertOnline } from './assert-online'
import { getAccountIdOfToken, createTempToken } from './temp-tokens'
import { checkVerificationCode } from './verification-codes'

function hashNewPassword(args: Arguments, name: string): string {
  const password = args.text(name)
  if (password === args.optionalText('confirmPassword')) return hashPassword(password)
  throw new Failure(t('两次输入的密码不一致', 'The two passwords differ'))
}

export const accountRequests: ConsoleRequestGroup = ({ get, post }, engine) => {
  const { state } = engine
  const { accounts } = state

  get('/api/rpa-auth/user/info', () => {
    const { name, loginName, phone } = accounts.get(engine.session().accountId)
    return { name, loginName, phone }
  })
  get('/api/rpa-auth/user/exist', (args) => {
    const phone = args.text('phone')
    return accounts.all().some((account) => account.phone === phone)
  })
  get('/api/rpa-auth/user/history', (args) => {
    const phone = args.text('phone')
    return accounts.all().some((account) => account.phone === phone && account.mustResetPassword)
  })

  post('/api/rpa-auth/register', (args) => {
    assertOnline(engine)
    const phone = args.text('phone')
    const loginName = args.text('loginName')
    assertPhoneNotTaken(state, phone)
    // Users register with either a password or a verification code. In the second case, the client asks for a
    // password in the next step.
    const hasPassword = args.optionalText('password') !== ''
    // Users who register with a password can sign in with `loginName`, so it must be unique. All others sign
    // in with their phone number, and `loginName` is their real name.
    if (hasPassword) assertLoginNameNotTaken(state, loginName)
    const passwordHash = hasPassword ? hashNewPassword(args, 'password') : ''
    if (!hasPassword) checkVerificationCode(state, phone, 'register', args.text('captcha'))
    const account = accounts.add({ phone, loginName, name: '', passwordHash, mustResetPassword: false })
    addPersonalWorkspace(state, account.id)
    return createTempToken(state, account.id)
  })
  post('/api/rpa-auth/password/set', (args) => {
    const accountId = getAccountIdOfToken(state, args.optionalText('tempToken'))
    accounts.change(accountId, { passwordHash: hashNewPassword(args, 'password'), mustResetPassword: false })
  })
  post('/api/rpa-auth/password/change', (args) => {
    assertOnline(engine)
    const { id, passwordHash } = getAccountByPhone(state, args.text('phone'))
    if (!isCorrectPassword(args.text('oldPassword'), passwordHash)) {
      throw new Failure(t('原密码错误', 'The old password is wrong'))
    }
    accounts.change(id, { passwordHash: hashNewPassword(args, 'newPassword'), mustResetPassword: false })
    return createTempToken(state, id)
  })
}
