/*
 * Opens the tables of the engine below one folder and ties them together, so that removing a row
 * also removes what depends on it. An owner has to be created before the tables that name it,
 * which is why some tables are constants and others are created in the returned object. Removal
 * runs along chains, for example from a robot to its element groups, their elements and finally
 * the images.
 */
import { rmSync } from 'node:fs'
import { join } from 'node:path'
import type { Account } from './account'
import type { Browser } from './requests/browser-plugins'
import type { Credential } from './requests/credentials'
import type { DataTable } from './requests/data-tables'
import type { ElementGroup, PickedElement } from './requests/elements'
import type { GlobalVariable } from './requests/globals'
import type { PythonModule } from './requests/modules'
import type { Process } from './requests/processes'
import type { InstalledPackage, Requirement } from './requests/requirements'
import type { Task } from './requests/tasks'
import type { Upload } from './requests/uploads'
import type { Workspace } from './requests/workspaces'
import type { Robot } from './robot'
import type { Session } from './session'
import { ShortLived } from './short-lived'
import { Table } from './table'
import type { TaskQueueConfig, WaitingRun } from './task-queue'
import type { RobotRecord, TaskRecord } from './task-record'
import { Vault } from './vault'

const CODE_LIFETIME_MS = 5 * 60_000
const TOKEN_LIFETIME_MS = 30 * 60_000

export function stateFolder(workFolder: string): string {
  return join(workFolder, 'sandbox-engine')
}

/** All that the engine and the console remember, and what goes when something else is removed. */
export function openState(workFolder: string) {
  const folder = stateFolder(workFolder)
  // Each table gets its own path in the state folder, so two tables must not share a name, and
  // renaming one would leave its stored rows behind.
  const table = <Fields extends object>(name: string) => new Table<Fields>(join(folder, name))

  const robots = table<Robot>('robots')
  const groups = table<ElementGroup>('element-groups').ownedBy(robots, 'robotId')
  const elements = table<PickedElement>('elements').ownedBy(groups, 'groupId')

  const uploads = table<Upload>('uploads')
  const uploadFolder = join(folder, 'upload-content')
  // The content of an upload is a separate file named after its id, so it has to be deleted along
  // with the row. The force option keeps a file that is already gone from causing an error.
  uploads.onRemoved(({ id }) => rmSync(join(uploadFolder, id), { force: true }))
  // Elements can share images, so an image goes only when no remaining element refers to it. If
  // two elements have the same parent image, removing the first keeps it and removing the second
  // deletes it. This relies on the removed element no longer being in the table at this point;
  // otherwise its own images would still count as in use.
  elements.onRemoved(({ imageId, parentImageId }) => {
    const inUse = new Set(elements.all().flatMap((element) => [element.imageId, element.parentImageId]))
    uploads.removeWhere(({ id }) => (id === imageId || id === parentImageId) && !inUse.has(id))
  })

  const accounts = table<Account>('accounts')
  const workspaces = table<Workspace>('workspaces').ownedBy(accounts, 'accountId')

  const tasks = table<Task>('tasks')
  const taskRecords = table<TaskRecord>('task-records')

  // Sessions depend on workspaces and these on accounts, so removing an account also ends its
  // sessions. Data tables are tied to robots by their own id, which equals the robot's id.
  return {
    accounts,
    workspaces,
    sessions: table<Session>('sessions').ownedBy(workspaces, 'workspaceId'),
    codes: new ShortLived(CODE_LIFETIME_MS),
    tempTokens: new ShortLived(TOKEN_LIFETIME_MS),
    /** What starts with the system. */
    autoStarted: table<object>('auto-started'),
    vault: new Vault(join(folder, 'vault.key')),
    credentials: table<Credential>('credentials'),
    browsers: table<Browser>('browsers'),
    uploads,
    uploadFolder,
    robots,
    processes: table<Process>('processes').ownedBy(robots, 'robotId'),
    modules: table<PythonModule>('modules').ownedBy(robots, 'robotId'),
    globals: table<GlobalVariable>('globals').ownedBy(robots, 'robotId'),
    requirements: table<Requirement>('requirements').ownedBy(robots, 'robotId'),
    installedPackages: table<InstalledPackage>('installed-packages').ownedBy(robots, 'robotId'),
    tasks,
    waitingRuns: table<WaitingRun>('waiting-runs').ownedBy(tasks, 'taskId'),
    queueConfigs: table<TaskQueueConfig>('queue-configs'),
    /** These stay when their task goes. */
    taskRecords,
    robotRecords: table<RobotRecord>('robot-records').ownedBy(taskRecords, 'taskRecordId'),
    dataTables: table<DataTable>('data-tables').ownedBy(robots, 'id'),
    groups,
    elements,
  }
}

/**
 * Derived from the returned object, so a table added there becomes part of the type by itself.
 */
export type State = ReturnType<typeof openState>
