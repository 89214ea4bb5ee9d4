/*
 * Handles signing in and out in the console. Signing in takes two requests: the first checks a
 * password or a verification code and returns a temporary token, the second exchanges this token
 * and a workspace id for a session. The session is kept in the engine's state, and the sign-in
 * status is read from there, not from the cookie.
 */
import { randomUUID } from 'node:crypto'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import { isCorrectPassword } from '../../base/password'
import type { Account } from '../../state/rows/account'
import { findCurrentSession, endSession, saveSession } from '../../state/session'
import type { ConsoleRequestGroup } from '../console-request-group'
import { getAccountByLoginName, getAccountByPhone } from './find-account'
import { assertOnline } from './assert-online'
import { getAccountIdOfToken, createTempToken } from './temp-tokens'
import { checkVerificationCode } from './verification-codes'
import { getWorkspaceOfAccount } from './workspaces'

/**
 * Compares the password before looking at `mustResetPassword`, so only a user who knows the
 * password learns that it has expired.
 */
function checkPassword({ passwordHash, mustResetPassword }: Account, password: string): void {
  if (!isCorrectPassword(password, passwordHash)) {
    throw new Failure(t('账号或密码错误', 'The account or the password is wrong'))
  }
  if (mustResetPassword) {
    throw new Failure(t('密码已过期，请重新设置', 'The password has expired: set a new one'))
  }
}

export const signInRequests: ConsoleRequestGroup = ({ get, post }, engine) => {
  const { state } = engine

  get('/api/rpa-auth/login-status', () => findCurrentSession(engine) !== undefined)
  post('/api/rpa-auth/pre-authenticate', (args) => {
    assertOnline(engine)
    const phone = args.optionalText('phone')
    const account = phone
      ? getAccountByPhone(state, phone)
      : getAccountByLoginName(state, args.text('loginName'))
    // Any other login type counts as a code. The code is checked against the phone number of the
    // account found, so this also works for a user who has entered a login name.
    if (args.text('loginType') === 'PASSWORD') checkPassword(account, args.text('password'))
    else checkVerificationCode(state, account.phone, args.text('scene'), args.text('captcha'))
    return createTempToken(state, account.id)
  })
  post('/api/rpa-auth/login', (args, _, reply) => {
    const accountId = getAccountIdOfToken(state, args.optionalText('tempToken'))
    // The workspace is looked up before the session is saved. If it isn't open to this account,
    // the error leaves an existing session unchanged.
    saveSession(state, {
      accountId,
      workspaceId: getWorkspaceOfAccount(state, accountId, args.text('tenantId')).id,
    })
    // Pages read this cookie, and send its value with each request to run a robot.
    void reply.header('Set-Cookie', `jwt=${randomUUID()}; Path=/`)
  })
  post('/api/rpa-auth/logout', (_args, _request, reply) => {
    assertOnline(engine)
    endSession(state)
    // A browser deletes a cookie only if the path is the same as when the cookie was set.
    void reply.header('Set-Cookie', 'jwt=; Path=/; Max-Age=0')
  })
}
