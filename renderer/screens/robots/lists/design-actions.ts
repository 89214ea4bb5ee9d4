/*
 * Lets the user create, open, copy and rename robots. Creating, copying and renaming ask for a
 * name first and send their requests in `save`. The success message and `onDone` or the navigation
 * come after the awaited requests, so a rejected request skips them.
 */
import {
  robotDesignCopy,
  robotDesignCreate,
  robotDesignCreateName,
  robotDesignNameDup,
  robotDesignRename,
  type DesignRobotRecord,
} from '@/api/console/robots'
import { ARRANGE } from '@/app/route-names'
import { t } from '@/foundation/i18n/i18n'
import { useRoutePush } from '@/foundation/page/navigation'
import { message } from '@/ui'
import { askForRobotName } from '../name-prompt'

type NamedRobot = Pick<DesignRobotRecord, 'robotId' | 'robotName'>

export function createRobot(): Promise<unknown> {
  return askForRobotName({
    title: t('newProject'),
    record: { new: 'robot' },
    label: t('projectName'),
    name: robotDesignCreateName,
    async save(name) {
      const projectId = (await robotDesignCreate({ name }))?.robotId
      // Without an id there is no project to open, so both the navigation and the success message
      // are skipped.
      if (!projectId) return
      void useRoutePush({ name: ARRANGE, query: { projectId, projectName: name } })
      void message.success(t('createSuccess'))
    },
  })
}

export function editRobot({ robotId, robotName, version, editEnable }: DesignRobotRecord): void {
  const query = { projectId: robotId, projectName: robotName, projectVersion: version }
  // The editor is only opened for robots with `editEnable`. For the others, the user stays in the
  // list and sees a message.
  if (editEnable) void useRoutePush({ name: ARRANGE, query })
  else void message.info(t('common.sourceNotOpenEditDisabled'))
}

/**
 * Asks the user for a name and creates a copy of the robot. `onDone` is called as soon as the copy exists.
 */
export function copyRobot({ robotId, robotName }: NamedRobot, onDone: () => void): Promise<unknown> {
  return askForRobotName({
    title: t('createCopy'),
    record: { new: `copy of ${robotId}` },
    label: t('name'),
    name: robotName + t('copySuffix'),
    async save(name) {
      await robotDesignCopy({ robotId, robotName: name })
      void message.success(t('createCopySuccess'))
      onDone()
    },
  })
}

export function renameRobot({ robotId, robotName }: NamedRobot, onDone: () => void): Promise<unknown> {
  return askForRobotName({
    title: t('rename'),
    record: robotId,
    label: t('name'),
    name: robotName,
    async save(newName) {
      // The check for duplicates must come first. If it rejects, `save` ends here: the rename
      // request isn't sent, and `onDone` isn't called.
      await robotDesignNameDup({ robotId, newName })
      await robotDesignRename({ robotId, newName })
      void message.success(t('common.renameSuccess'))
      onDone()
    },
  })
}
