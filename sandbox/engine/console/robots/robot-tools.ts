import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { ConsoleFamily } from '../family'

/** Keeps what the user says about a robot as a tool. Taking the calls of other programs is the real console's. */
export const robotToolRequests: ConsoleFamily = ({ get, post }, { state: { robots, robotTools } }) => {
  get('/api/rpa-openapi/workflows/get/:robotId', (args) => {
    const { id } = robots.get(args.text('robotId'))
    if (!robotTools.has(id)) return { workflow: null }
    const tool = robotTools.get(id)
    return { workflow: { ...tool, project_id: id, parameters: JSON.parse(tool.parameters) } }
  })
  post('/api/rpa-openapi/workflows/upsert', (args) => {
    robotTools.put({
      id: robots.get(args.text('project_id')).id,
      name: args.optional('name'),
      english_name: args.optional('english_name'),
      description: args.optional('description'),
      version: args.text('version'),
      status: args.wholeNumber('status'),
      parameters: args.jsonText('parameters'),
    })
  })
  post('/api/rpa-ai-service/v1/chat/prompt', () => {
    throw new Failure(
      t('沙箱没有模型：翻译需要真实引擎', 'The sandbox has no model: translating takes the real engine'),
    )
  })
}
