import type { SavedNode } from '@/automation/flow/flow-node'
import { eventBus_default } from '@/foundation/page/event-bus'

/** Updates the references in the parameters of a node. Returns the same object if nothing has changed. */
type NodeChange = (node: SavedNode) => SavedNode

declare module '@/foundation/page/event-bus' {
  interface PageEvents {
    'project-opened': [robotId: string]
    'project-closed': [robotId: string]
    /** The nodes of a process or the code of a module were loaded. */
    'entry-loaded': [resourceId: string]
    /**
     * A process or module has changed. `isFollowing` is true if this wasn't an edit of the user, but an
     * automatic update, for instance after a variable was renamed.
     */
    'entry-changed': [resourceId: string, isFollowing?: boolean]
    /** The user has undone or redone an edit in the active process. `former` contains the previous nodes. */
    'flow-undone-or-redone': [former: readonly SavedNode[]]
    /**
     * The editor checks whether the robot was changed on another computer. Each handler reads other data of
     * the robot again, such as the elements, and adds a promise to `reads`. The promise resolves to a
     * function that displays the new data.
     */
    'read-newest-data': [reads: Promise<() => void>[]]
    /** Changes from another computer were applied to the open robot. */
    'changed-elsewhere': []
    flowScrollRequest: [nodeId: string]
    toggleAtomForm: [isOpen: boolean]
    /**
     * A global variable was renamed. Each handler uses `rename` to update data outside the flows that contain
     * the variable, and adds a promise to `following`.
     */
    'global-renamed': [rename: NodeChange, following: Promise<unknown>[]]
    'breakpoints-changed': [on: boolean, processId: string, nodeIds: string[]]
  }
}

/** Emits an event about the open robot on the event bus of the page. */
export const emitPageEvent = eventBus_default.$emit.bind(eventBus_default)
