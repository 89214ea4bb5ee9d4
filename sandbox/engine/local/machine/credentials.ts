/*
 * Stores credentials under unique names, with the password encrypted by the vault. No response
 * here contains a password.
 */
import { assertNameNotTaken } from '../../base/names'
import type { LocalRequestGroup } from '../local-request-group'

export const credentialRequests: LocalRequestGroup = ({ get, post }, { state: { credentials, vault } }) => {
  // Copies only the name, because the stored entries also contain the encrypted password.
  get('/scheduler/credential/list', () => credentials.all().map(({ name }) => ({ name })))
  get('/scheduler/credential/exists', (args) => {
    const name = args.text('name')
    return { exists: credentials.all().some((credential) => credential.name === name) }
  })
  post('/scheduler/credential/create', (args) => {
    const name = args.text('name')
    // Has to come before `add`, because the other requests identify a credential by its name
    // alone.
    assertNameNotTaken(name, credentials.all())
    credentials.add({ name, sealedPassword: vault.encrypt(args.optionalText('password')) })
  })
  post('/scheduler/credential/delete', (args) => {
    const name = args.text('name')
    credentials.removeWhere((credential) => credential.name === name)
  })
}
