/*
 * Remembers the auto-start setting as one entry in the state of the engine. The entry exists while
 * auto-start is on, so no separate flag is stored.
 */
import { translateForUser, t } from '../../base/language'
import type { LocalRequestGroup } from '../local-request-group'

/**
 * The three handlers must use the same id, or a check would miss what the others changed.
 */
const CLIENT = 'client'

export const autoStartRequests: LocalRequestGroup = ({ post }, { state: { autoStarted } }) => {
  post('/scheduler/window/auto_start/check', () => ({ autostart: autoStarted.has(CLIENT) }))
  post('/scheduler/window/auto_start/enable', (_, request) => {
    autoStarted.put({ id: CLIENT })
    const tips = t(
      '已开启开机自启动（沙箱引擎仅记录此设置）',
      'Start with the system is on (the sandbox engine only remembers it)',
    )
    return { tips: translateForUser(request, tips) }
  })
  post('/scheduler/window/auto_start/disable', (_, request) => {
    autoStarted.remove(CLIENT)
    const tips = t('已关闭开机自启动', 'Start with the system is off')
    return { tips: translateForUser(request, tips) }
  })
}
