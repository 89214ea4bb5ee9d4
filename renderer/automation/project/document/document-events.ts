import type { SavedNode } from '@/automation/flow/flow-node'
import { eventBus_default } from '@/foundation/page/event-bus'

/**
 * Replaces the name of a renamed variable in an action. Returns the same object if the action doesn't use the
 * variable.
 */
type NodeChange = (node: SavedNode) => SavedNode

declare module '@/foundation/page/event-bus' {
  interface PageEvents {
    'project-opened': [robotId: string]
    'project-closed': [robotId: string]
    /** Emitted when the actions of a flow or the code of a Python module were loaded. */
    'entry-loaded': [resourceId: string]
    /**
     * Emitted when a flow or Python module has changed. `isFollowing` is true if the user hasn't edited it,
     * but the client has updated it, for instance after a variable was renamed.
     */
    'entry-changed': [resourceId: string, isFollowing?: boolean]
    /** Emitted after undo or redo in the active flow. `former` contains the previous actions of the flow. */
    'flow-undone-or-redone': [former: readonly SavedNode[]]
    /**
     * Emitted when the editor checks whether the robot was changed on another computer. Each handler loads
     * its own data again, such as the elements, and adds a promise to `reads`. The promise resolves to a
     * function that displays the new data.
     */
    'read-newest-data': [reads: Promise<() => void>[]]
    /** Emitted after changes from another computer were applied to the open robot. */
    'changed-elsewhere': []
    flowScrollRequest: [nodeId: string]
    toggleAtomForm: [isOpen: boolean]
    /**
     * Emitted after a global variable was renamed. Each handler uses `rename` to update its own data, such as
     * the elements, and adds a promise to `following` that resolves when this is done.
     */
    'global-renamed': [rename: NodeChange, following: Promise<unknown>[]]
    'breakpoints-changed': [on: boolean, processId: string, nodeIds: string[]]
  }
}

/** Emits an event about the open robot. The handlers on this page are registered with `onPageEvent`. */
export const emitPageEvent = eventBus_default.$emit.bind(eventBus_default)
