import type { SavedNode } from '@/automation/flow/flow-node'
import { eventBus_default } from '@/foundation/page/event-bus'

/** Changes a node's parameters, or answers the node itself. */
type NodeChange = (node: SavedNode) => SavedNode

declare module '@/foundation/page/event-bus' {
  interface PageEvents {
    'project-opened': [robotId: string]
    'project-closed': [robotId: string]
    /** The nodes of a process or the text of a module have arrived. */
    'entry-loaded': [resourceId: string]
    /** Where it only follows what has changed outside the flows, that is no edit of the user's. */
    'entry-changed': [resourceId: string, isFollowing?: boolean]
    /** Undo or redo has led the active process on from these nodes. */
    'entry-stepped': [former: readonly SavedNode[]]
    /** Whoever keeps more of the open robot reads it anew, and adds the promise of a way to show that. */
    'look-elsewhere': [reads: Promise<() => void>[]]
    /** Something of the open robot was changed by someone else, or by its user at another computer. */
    'changed-elsewhere': []
    flowScrollRequest: [nodeId: string]
    toggleAtomForm: [isOpen: boolean]
    /** What names global variables outside the flows changes alike, and adds its promise to the list. */
    'global-renamed': [rename: NodeChange, following: Promise<unknown>[]]
    'breakpoints-changed': [on: boolean, processId: string, nodeIds: string[]]
  }
}

/** Tells the page what has happened to the open robot. */
export const announce = eventBus_default.$emit.bind(eventBus_default)
