/*
 * Stores the settings under which a robot would be offered as a tool to other programs, and
 * returns them to the client. Nothing here makes the robot callable, and requests for translation
 * are refused.
 */
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import { showMessageToUser } from '../../http/show-message-to-user'
import type { ConsoleRequestGroup } from '../console-request-group'

const NOT_OFFERED = t(
  '沙箱仅记录此设置，其他程序无法调用该应用',
  'The sandbox only remembers this: no other program can call the robot',
)

export const robotToolRequests: ConsoleRequestGroup = ({ get, post }, engine) => {
  const { robots, robotTools } = engine.state
  get('/api/rpa-openapi/workflows/get/:robotId', (args) => {
    const { id } = robots.get(args.text('robotId'))
    // A robot whose settings were never saved is a normal case, not an error.
    if (!robotTools.has(id)) return { workflow: null }
    const tool = robotTools.get(id)
    return { workflow: { ...tool, project_id: id, parameters: JSON.parse(tool.parameters) } }
  })
  post('/api/rpa-openapi/workflows/upsert', (args, request) => {
    // The row has the id of the robot, so there is one per robot and saving again updates it.
    robotTools.put({
      id: robots.get(args.text('project_id')).id,
      name: args.optionalText('name'),
      english_name: args.optionalText('english_name'),
      description: args.optionalText('description'),
      // The version may be missing, because the client doesn't know the version of every robot.
      version: args.optionalText('version'),
      status: args.wholeNumber('status'),
      parameters: args.jsonText('parameters'),
    })
    // Status 0 is stored silently. Any other status is stored too, but the user is told that it
    // has no effect.
    if (args.wholeNumber('status')) showMessageToUser(engine, request, NOT_OFFERED)
  })
  post('/api/rpa-ai-service/v1/chat/prompt', () => {
    throw new Failure(
      t('沙箱没有模型：翻译需要真实引擎', 'The sandbox has no model: translating takes the real engine'),
    )
  })
}
