import { randomUUID } from 'node:crypto'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import { isPassword } from '../../base/password'
import type { Account } from '../../state/rows/account'
import { currentSession, endSession, saveSession } from '../../state/session'
import type { ConsoleFamily } from '../family'
import { accountOfLoginName, accountOfPhone } from './find-account'
import { refuseOffline } from './refuse-offline'
import { accountOfToken, issueToken } from './temp-tokens'
import { redeemCode } from './verification-codes'
import { workspaceOf } from './workspaces'

function checkPassword({ passwordHash, mustResetPassword }: Account, password: string): void {
  if (!isPassword(password, passwordHash)) {
    throw new Failure(t('账号或密码错误', 'The account or the password is wrong'))
  }
  if (mustResetPassword) {
    throw new Failure(t('密码已过期，请重新设置', 'The password has expired: set a new one'))
  }
}

export const signInRequests: ConsoleFamily = ({ get, post }, engine) => {
  const { state } = engine

  get('/api/rpa-auth/login-status', () => currentSession(engine) !== undefined)
  post('/api/rpa-auth/pre-authenticate', (args) => {
    refuseOffline(engine)
    const phone = args.optional('phone')
    const account = phone ? accountOfPhone(state, phone) : accountOfLoginName(state, args.text('loginName'))
    if (args.text('loginType') === 'PASSWORD') checkPassword(account, args.text('password'))
    else redeemCode(state, account.phone, args.text('scene'), args.text('captcha'))
    return issueToken(state, account.id)
  })
  post('/api/rpa-auth/login', (args, _, reply) => {
    const accountId = accountOfToken(state, args.optional('tempToken'))
    saveSession(state, { accountId, workspaceId: workspaceOf(state, accountId, args.text('tenantId')).id })
    // Pages read this cookie, and send its value with each request to run a robot.
    void reply.header('Set-Cookie', `jwt=${randomUUID()}; Path=/`)
  })
  post('/api/rpa-auth/logout', (_args, _request, reply) => {
    refuseOffline(engine)
    endSession(state)
    void reply.header('Set-Cookie', 'jwt=; Path=/; Max-Age=0')
  })
}
