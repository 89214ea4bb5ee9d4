import { randomBytes } from 'node:crypto'
import { t } from '../../base/language'
import { currentTime } from '../../base/time'
import type { Arguments } from '../../http/arguments'
import { selectPage } from '../../http/select-page'
import { showMessageToUser } from '../../http/show-message-to-user'
import type { ConsoleRequestGroup } from '../console-request-group'

const keys = '/api/rpa-openapi/api-keys'
const OPENS_NOTHING = t(
  '沙箱仅记录此密钥，不能用它调用应用',
  'The sandbox only remembers this key: no program can run robots with it',
)

export const apiKeyRequests: ConsoleRequestGroup = ({ get, post }, engine) => {
  const { session } = engine
  const { apiKeys, agentKeys, vault } = engine.state

  get(`${keys}/get`, (args) => {
    const listed = apiKeys
      .all()
      .map(({ id, name, shortened, createTime }) => ({ id, name, api_key: shortened, createTime }))
    return selectPage(listed.reverse(), args)
  })
  post(`${keys}/create`, (args, request) => {
    const key = `sandbox-${randomBytes(16).toString('hex')}`
    apiKeys.add({
      workspaceId: session().workspaceId,
      name: args.text('name'),
      shortened: `${key.slice(0, 12)}****${key.slice(-4)}`,
      createTime: currentTime(),
    })
    showMessageToUser(engine, request, OPENS_NOTHING)
    return { api_key: key }
  })
  post(`${keys}/remove`, (args) => apiKeys.remove(args.text('id')))

  const agentKeyIn = (args: Arguments) => ({
    workspaceId: session().workspaceId,
    name: args.text('name'),
    appId: args.text('app_id'),
    sealedKey: vault.encrypt(args.text('api_key')),
    sealedSecret: vault.encrypt(args.text('api_secret')),
  })

  get(`${keys}/get-velora`, (args) => {
    const listed = agentKeys.all().map(({ id, name, appId, sealedKey, sealedSecret }) => ({
      id,
      name,
      app_id: appId,
      api_key: vault.decrypt(sealedKey),
      api_secret: vault.decrypt(sealedSecret),
    }))
    return selectPage(listed.reverse(), args)
  })
  post(`${keys}/create-velora`, (args) => ({ id: agentKeys.add(agentKeyIn(args)).id }))
  post(`${keys}/update-velora`, (args) => void agentKeys.change(args.text('id'), agentKeyIn(args)))
  post(`${keys}/remove-velora`, (args) => agentKeys.remove(args.text('id')))
}
