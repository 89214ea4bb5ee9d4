import { rmSync } from 'node:fs'
import { join } from 'node:path'
import { ExpiringValues } from '../base/expiring-values'
import { type OwnerTable, type Row, Table } from '../base/table'
import { Vault } from '../base/vault'
import type { Account } from './rows/account'
import type { AgentWorkflow } from './rows/agent-workflow'
import type { AgentKey, ApiKey } from './rows/api-key'
import type { Component, ComponentUse } from './rows/component'
import type { Credential } from './rows/credential'
import type { DataTable } from './rows/data-table'
import type { ElementGroup, PickedElement } from './rows/element'
import type { Favourite } from './rows/favourite'
import type { Feedback } from './rows/feedback'
import type { GlobalVariable } from './rows/global-variable'
import type { MailAccount } from './rows/mail-account'
import type { InviteLink, Market, MarketApp, MarketApplication, MarketMember, Notice } from './rows/market'
import type { ObtainedComponent } from './rows/obtained-component'
import type { Parameter } from './rows/parameter'
import type { Process } from './rows/process'
import type { PythonModule } from './rows/python-module'
import type { Requirement } from './rows/requirement'
import type { Robot } from './rows/robot'
import type { RobotRecord } from './rows/robot-record'
import type { RobotTool } from './rows/robot-tool'
import type { RobotVersion } from './rows/robot-version'
import type { Session } from './rows/session'
import type { SharedFile, SharedVariable } from './rows/shared'
import type { SmartComponent } from './rows/smart-component'
import type { Task } from './rows/task'
import type { TaskQueueConfig, WaitingRun } from './rows/task-queue'
import type { TaskRecord } from './rows/task-record'
import type { Upload } from './rows/upload'
import type { UserValues } from './rows/user-values'
import type { Workspace } from './rows/workspace'

const CODE_LIFETIME_MS = 5 * 60_000
const TOKEN_LIFETIME_MS = 30 * 60_000

export function getStateFolder(workFolder: string): string {
  return join(workFolder, 'sandbox-engine')
}

/**
 * Opens the database of the sandbox, which replaces the real engine and the remote server. When a row is
 * deleted later, such as a robot, the data that belongs to it is deleted too.
 */
export function openEngineState(workFolder: string) {
  const folder = getStateFolder(workFolder)
  /** Opens a table whose data is visible in all workspaces. */
  const openTable = <Fields extends object>(name: string) => Table.open<Fields>(join(folder, name))
  /**
   * Opens a table in which each row belongs to a row of the table `owner`, as a flow belongs to a robot. If
   * the row of `owner` is deleted, the rows that belong to it are deleted too. Rows that belong to a
   * workspace, directly or through other tables, are only visible in this workspace.
   */
  const openOwnedTable = <Fields extends object>(name: string, owner: OwnerTable, key: keyof Row<Fields>) =>
    openTable<Fields>(name).ownedBy(owner, key)

  const accounts = openTable<Account>('accounts')
  const workspaces = openOwnedTable<Workspace>('workspaces', accounts, 'accountId')

  const robots = openOwnedTable<Robot>('robots', workspaces, 'workspaceId')
  const robotVersions = openOwnedTable<RobotVersion>('robot-versions', robots, 'robotId')
  const processes = openOwnedTable<Process>('processes', robots, 'robotId')
  const modules = openOwnedTable<PythonModule>('modules', robots, 'robotId')
  const parameters = openOwnedTable<Parameter>('parameters', robots, 'robotId')
  for (const resources of [processes, modules]) {
    resources.onRemoved(({ id }) => parameters.removeWhere(({ resourceId }) => resourceId === id))
  }
  const packageFolder = join(folder, 'python-packages')
  robots.onRemoved(({ id }) => rmSync(join(packageFolder, id), { recursive: true, force: true }))
  const groups = openOwnedTable<ElementGroup>('element-groups', robots, 'robotId')
  const elements = openOwnedTable<PickedElement>('elements', groups, 'groupId')

  const uploads = openOwnedTable<Upload>('uploads', workspaces, 'workspaceId')
  const uploadFolder = join(folder, 'upload-content')
  uploads.onRemoved(({ id }) => rmSync(join(uploadFolder, id), { force: true }))
  elements.onRemoved(({ imageId, parentImageId }) => {
    const published = robotVersions.all().flatMap(({ snapshot }) => snapshot.elements)
    const inUse = new Set(
      [...elements.all(), ...published].flatMap((element) => [element.imageId, element.parentImageId]),
    )
    uploads.removeWhere(({ id }) => (id === imageId || id === parentImageId) && !inUse.has(id))
  })

  const tasks = openOwnedTable<Task>('tasks', workspaces, 'workspaceId')
  const taskRecords = openOwnedTable<TaskRecord>('task-records', workspaces, 'workspaceId')
  const robotRecords = openOwnedTable<RobotRecord>('robot-records', workspaces, 'workspaceId')
  const runFolder = join(workFolder, 'runs')
  taskRecords.onRemoved(({ id }) => robotRecords.removeWhere(({ taskRecordId }) => taskRecordId === id))
  robotRecords.onRemoved(({ id }) => rmSync(join(runFolder, id), { recursive: true, force: true }))

  const markets = openTable<Market>('markets')
  const marketApps = openOwnedTable<MarketApp>('market-apps', markets, 'marketId')
  robots.onRemoved(({ id }) => marketApps.removeWhere(({ robotId }) => robotId === id))

  return {
    accounts,
    workspaces,
    sessions: openTable<Session>('sessions'),
    codes: new ExpiringValues(CODE_LIFETIME_MS),
    tempTokens: new ExpiringValues(TOKEN_LIFETIME_MS),
    /** Programs that should start together with the operating system. */
    autoStarted: openTable<object>('auto-started'),
    vault: new Vault(join(folder, 'vault.key')),
    credentials: openTable<Credential>('credentials'),
    uploads,
    uploadFolder,
    robots,
    robotVersions,
    userValues: openOwnedTable<UserValues>('user-values', robots, 'id'),
    robotTools: openOwnedTable<RobotTool>('robot-tools', robots, 'id'),
    processes,
    modules,
    parameters,
    components: openOwnedTable<Component>('components', robots, 'id'),
    componentUses: openOwnedTable<ComponentUse>('component-uses', robots, 'robotId'),
    obtainedComponents: openOwnedTable<ObtainedComponent>('obtained-components', workspaces, 'workspaceId'),
    smartComponents: openOwnedTable<SmartComponent>('smart-components', robots, 'robotId'),
    favourites: openOwnedTable<Favourite>('favourites', workspaces, 'workspaceId'),
    sharedVariables: openOwnedTable<SharedVariable>('shared-variables', workspaces, 'workspaceId'),
    sharedFiles: openOwnedTable<SharedFile>('shared-files', workspaces, 'workspaceId'),
    agentWorkflows: openOwnedTable<AgentWorkflow>('agent-workflows', workspaces, 'workspaceId'),
    apiKeys: openOwnedTable<ApiKey>('api-keys', workspaces, 'workspaceId'),
    agentKeys: openOwnedTable<AgentKey>('agent-keys', workspaces, 'workspaceId'),
    feedback: openOwnedTable<Feedback>('feedback', workspaces, 'workspaceId'),
    globals: openOwnedTable<GlobalVariable>('globals', robots, 'robotId'),
    requirements: openOwnedTable<Requirement>('requirements', robots, 'robotId'),
    /**
     * The folder for installed Python packages. It contains one folder for each robot, named after the
     * robot's id.
     */
    packageFolder,
    tasks,
    mailAccounts: openOwnedTable<MailAccount>('mail-accounts', workspaces, 'workspaceId'),
    waitingRuns: openOwnedTable<WaitingRun>('waiting-runs', tasks, 'taskId'),
    queueConfigs: openTable<TaskQueueConfig>('queue-configs'),
    /** Run records belong to a workspace, so they remain when the task or the robot is deleted. */
    taskRecords,
    robotRecords,
    runFolder,
    dataTables: openOwnedTable<DataTable>('data-tables', robots, 'id'),
    groups,
    elements,
    markets,
    marketMembers: openOwnedTable<MarketMember>('market-members', markets, 'marketId'),
    marketApps,
    marketApplications: openOwnedTable<MarketApplication>('market-applications', accounts, 'accountId'),
    inviteLinks: openOwnedTable<InviteLink>('invite-links', markets, 'id'),
    notices: openOwnedTable<Notice>('notices', markets, 'marketId'),
  }
}

export type State = ReturnType<typeof openEngineState>

/**
 * Returns only the stored data that belongs to one workspace. `getWorkspaceId` is called at each access, so
 * that the result always contains the data of the user's current workspace.
 */
export function limitToWorkspace(wholeState: State, getWorkspaceId: () => string): State {
  const views = Object.entries(wholeState).map(([name, part]) => [
    name,
    part instanceof Table ? part.viewOwnedBy(wholeState.workspaces, getWorkspaceId) : part,
  ])
  return { ...wholeState, ...Object.fromEntries(views) }
}
