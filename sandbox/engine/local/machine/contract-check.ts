/*
 * Returns the same sample text for each requested factor of a contract, without reading the
 * contract.
 */
import { translateForUser, t } from '../../base/language'
import { Arguments } from '../../http/arguments'
import type { LocalRequestGroup } from '../local-request-group'

const SAMPLE = t(
  '（示例）沙箱不读取合同，抽取需要真实引擎',
  '(Sample) Reading a contract takes the real engine',
)

export const contractCheckRequests: LocalRequestGroup = ({ post }) => {
  post('/scheduler/validate/contract', (args, request) => {
    const wanted = new Arguments({ preset: [], custom: [] }, JSON.parse(args.jsonText('custom_factors')))
    const names = [...wanted.textList('preset'), ...wanted.records('custom').map((own) => own.text('name'))]
    // The keys count through both lists, preset names first: two preset names and one custom name
    // get '0', '1' and '2'.
    return names.map((name, index) => ({
      key: String(index),
      name,
      content: translateForUser(request, SAMPLE),
    }))
  })
}
