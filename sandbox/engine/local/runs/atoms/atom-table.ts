import type { BlockKind } from '../interpreter/blocks'
import type { Behaviour } from '../interpreter/step'
import { componentAtoms } from './components'
import { dataAtoms } from './data'
import { dataTableAtoms } from './data-table'
import { dialogAtoms } from './dialogs'
import { fileAtoms } from './files'
import { flowControlAtoms } from './flow-control'
import { realEngineBlocks, throwRealEngineRequired } from './real-engine'
import { scriptAtoms } from './scripts'
import { sharedAtoms } from './shared'
import { smartAtoms } from './smart'
import { webAtoms } from './web'

/**
 * All kinds of actions that the sandbox can execute. To add a group of actions, create a file in this folder
 * and add a line here. If two groups contain the same action, the later group is used.
 */
const behaviours = new Map(
  Object.entries({
    ...realEngineBlocks,
    ...flowControlAtoms,
    ...componentAtoms,
    ...dataAtoms,
    ...dataTableAtoms,
    ...dialogAtoms,
    ...fileAtoms,
    ...scriptAtoms,
    ...sharedAtoms,
    ...smartAtoms,
    ...webAtoms,
  }),
)

/**
 * Returns what an action does, by the key of the action. Some keys have an id as their third part, such as
 * `Code.Component.123`. These actions are found by the first two parts of their keys.
 */
export function getActionBehaviour(actionKey: string): Behaviour {
  return (
    behaviours.get(actionKey) ??
    behaviours.get(actionKey.split('.', 2).join('.')) ?? { act: throwRealEngineRequired }
  )
}

export function getBlockKind(actionKey: string): BlockKind {
  if (actionKey === 'Code.Try') return 'try'
  if (actionKey === 'Code.Group') return 'group'
  const behaviour = getActionBehaviour(actionKey)
  return 'test' in behaviour ? 'if' : 'rounds' in behaviour ? 'loop' : 'action'
}
