import { randomInt } from 'node:crypto'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { State } from '../../state/state'
import type { ConsoleRequestGroup } from '../console-request-group'
import { getAccountByPhone, assertPhoneNotTaken } from './find-account'

/**
 * Returns the key under which a verification code is stored. The key contains the purpose of the code
 * (`scene`), so that a code for signing in can't be used for anything else.
 */
function keyOf(phone: string, scene: string): string {
  return `${phone} ${scene}`
}

/**
 * Throws an error if the user has entered a wrong verification code. Deletes a correct code, because each
 * code may only be used once.
 */
export function checkVerificationCode({ codes }: State, phone: string, scene: string, code: string): void {
  const key = keyOf(phone, scene)
  if (codes.get(key) !== code) {
    throw new Failure(t('验证码错误或已过期', 'The code is wrong or has expired'))
  }
  codes.delete(key)
}

export const verificationCodeRequests: ConsoleRequestGroup = ({ post }, { state }) => {
  post('/api/rpa-auth/verification-code/send', (args) => {
    const phone = args.text('phone')
    const scene = args.text('scene')
    if (scene === 'register') assertPhoneNotTaken(state, phone)
    else getAccountByPhone(state, phone)
    const code = String(randomInt(1_000_000)).padStart(6, '0')
    state.codes.set(keyOf(phone, scene), code)
    // The sandbox can't send text messages, so print the code. Developers find it in the output of the
    // client.
    console.log(`Verification code for ${phone} (${scene}): ${code}`)
  })
}
