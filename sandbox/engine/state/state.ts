import { rmSync } from 'node:fs'
import { join } from 'node:path'
import { ShortLived } from '../base/short-lived'
import { type Owner, type Row, Table } from '../base/table'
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

export function stateFolder(workFolder: string): string {
  return join(workFolder, 'sandbox-engine')
}

/** All that the engine and the console remember, and what goes when something else is removed. */
export function openState(workFolder: string) {
  const folder = stateFolder(workFolder)
  /** The same in every workspace: what is this machine's, or stands above the workspaces. */
  const shared = <Fields extends object>(name: string) => Table.open<Fields>(join(folder, name))
  /** Goes with its owner, and is seen only in the owner's workspace, if that has one. */
  const owned = <Fields extends object>(name: string, owner: Owner, key: keyof Row<Fields>) =>
    shared<Fields>(name).ownedBy(owner, key)

  const accounts = shared<Account>('accounts')
  const workspaces = owned<Workspace>('workspaces', accounts, 'accountId')

  const robots = owned<Robot>('robots', workspaces, 'workspaceId')
  const robotVersions = owned<RobotVersion>('robot-versions', robots, 'robotId')
  const processes = owned<Process>('processes', robots, 'robotId')
  const modules = owned<PythonModule>('modules', robots, 'robotId')
  const parameters = owned<Parameter>('parameters', robots, 'robotId')
  for (const resources of [processes, modules]) {
    resources.onRemoved(({ id }) => parameters.removeWhere(({ resourceId }) => resourceId === id))
  }
  const packageFolder = join(folder, 'python-packages')
  robots.onRemoved(({ id }) => rmSync(join(packageFolder, id), { recursive: true, force: true }))
  const groups = owned<ElementGroup>('element-groups', robots, 'robotId')
  const elements = owned<PickedElement>('elements', groups, 'groupId')

  const uploads = owned<Upload>('uploads', workspaces, 'workspaceId')
  const uploadFolder = join(folder, 'upload-content')
  uploads.onRemoved(({ id }) => rmSync(join(uploadFolder, id), { force: true }))
  elements.onRemoved(({ imageId, parentImageId }) => {
    const published = robotVersions.all().flatMap(({ snapshot }) => snapshot.elements)
    const inUse = new Set(
      [...elements.all(), ...published].flatMap((element) => [element.imageId, element.parentImageId]),
    )
    uploads.removeWhere(({ id }) => (id === imageId || id === parentImageId) && !inUse.has(id))
  })

  const tasks = owned<Task>('tasks', workspaces, 'workspaceId')
  const taskRecords = owned<TaskRecord>('task-records', workspaces, 'workspaceId')
  const robotRecords = owned<RobotRecord>('robot-records', workspaces, 'workspaceId')
  const runFolder = join(workFolder, 'runs')
  taskRecords.onRemoved(({ id }) => robotRecords.removeWhere(({ taskRecordId }) => taskRecordId === id))
  robotRecords.onRemoved(({ id }) => rmSync(join(runFolder, id), { recursive: true, force: true }))

  const markets = shared<Market>('markets')
  const marketApps = owned<MarketApp>('market-apps', markets, 'marketId')
  robots.onRemoved(({ id }) => marketApps.removeWhere(({ robotId }) => robotId === id))

  return {
    accounts,
    workspaces,
    sessions: shared<Session>('sessions'),
    codes: new ShortLived(CODE_LIFETIME_MS),
    tempTokens: new ShortLived(TOKEN_LIFETIME_MS),
    /** What starts with the system. */
    autoStarted: shared<object>('auto-started'),
    vault: new Vault(join(folder, 'vault.key')),
    credentials: shared<Credential>('credentials'),
    uploads,
    uploadFolder,
    robots,
    robotVersions,
    userValues: owned<UserValues>('user-values', robots, 'id'),
    robotTools: owned<RobotTool>('robot-tools', robots, 'id'),
    processes,
    modules,
    parameters,
    components: owned<Component>('components', robots, 'id'),
    componentUses: owned<ComponentUse>('component-uses', robots, 'robotId'),
    obtainedComponents: owned<ObtainedComponent>('obtained-components', workspaces, 'workspaceId'),
    smartComponents: owned<SmartComponent>('smart-components', robots, 'robotId'),
    favourites: owned<Favourite>('favourites', workspaces, 'workspaceId'),
    sharedVariables: owned<SharedVariable>('shared-variables', workspaces, 'workspaceId'),
    sharedFiles: owned<SharedFile>('shared-files', workspaces, 'workspaceId'),
    agentWorkflows: owned<AgentWorkflow>('agent-workflows', workspaces, 'workspaceId'),
    apiKeys: owned<ApiKey>('api-keys', workspaces, 'workspaceId'),
    agentKeys: owned<AgentKey>('agent-keys', workspaces, 'workspaceId'),
    feedback: owned<Feedback>('feedback', workspaces, 'workspaceId'),
    globals: owned<GlobalVariable>('globals', robots, 'robotId'),
    requirements: owned<Requirement>('requirements', robots, 'robotId'),
    /** Holds a folder of installed Python packages for each robot, named by its id. */
    packageFolder,
    tasks,
    mailAccounts: owned<MailAccount>('mail-accounts', workspaces, 'workspaceId'),
    waitingRuns: owned<WaitingRun>('waiting-runs', tasks, 'taskId'),
    queueConfigs: shared<TaskQueueConfig>('queue-configs'),
    /** These stay when their task goes. */
    taskRecords,
    robotRecords,
    runFolder,
    dataTables: owned<DataTable>('data-tables', robots, 'id'),
    groups,
    elements,
    markets,
    marketMembers: owned<MarketMember>('market-members', markets, 'marketId'),
    marketApps,
    marketApplications: owned<MarketApplication>('market-applications', accounts, 'accountId'),
    inviteLinks: owned<InviteLink>('invite-links', markets, 'id'),
    notices: owned<Notice>('notices', markets, 'marketId'),
  }
}

export type State = ReturnType<typeof openState>

/** The whole state as one workspace sees it. The id is asked for at each use, so the view can follow a session. */
export function withinWorkspace(wholeState: State, workspaceId: () => string): State {
  const views = Object.entries(wholeState).map(([name, part]) => [
    name,
    part instanceof Table ? part.within(wholeState.workspaces, workspaceId) : part,
  ])
  return { ...wholeState, ...Object.fromEntries(views) }
}
