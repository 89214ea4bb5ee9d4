import type { AtomDefinition } from '@/api/console/atoms'
import { componentInfo } from '@/api/console/components'
import { paramAll } from '@/api/console/params'
import { getProcessModuleList } from '@/api/console/processes'
import { editComponentRobotUse } from '@/api/console/robots'
import { smartDetailAll, type SmartComponent } from '@/api/console/smart'
import { getComponentId, smartIdOfKey } from '@/automation/flow/atom-keys'
import { componentDefinitionFromAttrs } from '@/automation/flow/component-definition'
import { ReportedError } from '@/foundation/page/failures'
import { isMainProcess } from './process-store'

export interface AtomVersion {
  key: string
  /**
   * The version of the action definition. If undefined, `ComponentContext` determines which version of a
   * reusable component is loaded.
   */
  version?: string | number
}

/**
 * Which version of a reusable component is loaded if the caller doesn't specify a version: `get` loads the
 * version that the robot uses, `add` and `update` load the newest version.
 */
export type ComponentContext = 'get' | 'add' | 'update'

export async function loadComponentDefinition(
  robotId: string,
  { key, version: wantedVersion }: AtomVersion,
  context: ComponentContext,
): Promise<AtomDefinition> {
  const componentId = getComponentId(key)
  const [info, processes] = await Promise.all([
    context === 'get' ? editComponentRobotUse({ componentId, robotId }) : componentInfo({ componentId }),
    getProcessModuleList({ robotId: componentId }),
  ])
  const version = wantedVersion || info.componentVersion || info.latestVersion || ''
  const processId = processes.find(isMainProcess)?.resourceId
  const componentAttrs = await paramAll({
    robotId: componentId,
    ...(version && { robotVersion: version }),
    processId,
  })
  const definition = componentDefinitionFromAttrs({ componentId, componentName: info.name, componentAttrs })
  return { ...definition, version, icon: info.icon }
}

export async function loadSmartDefinition(
  robotId: string,
  { key, version }: AtomVersion,
): Promise<AtomDefinition> {
  const component: Partial<SmartComponent> | null = await smartDetailAll({
    robotId,
    smartId: smartIdOfKey(key),
  })
  const versions = component?.detail?.versionList ?? []
  const entry = versions.find((candidate) => candidate.version === Number(version)) ?? versions[0]
  // No error message is needed here, because the editor displays an error in every action without a
  // definition.
  if (!entry) throw new ReportedError(`未找到 key 为 '${key}' 的智能组件`)
  return { ...entry, key }
}
