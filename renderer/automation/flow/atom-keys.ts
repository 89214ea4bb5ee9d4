/**
 * Creates and recognizes the action keys that contain the id of a component or smart component: a
 * prefix, a dot and the id, as in "Code.Component.7".
 */
const COMPONENT_KEY_PREFIX = 'Code.Component'
const SMART_KEY_PREFIX = 'Smart.run_code'

export const isComponentAtomKey = (actionKey: string) => actionKey.startsWith(COMPONENT_KEY_PREFIX)
export const createComponentKey = (componentId: string): string => `${COMPONENT_KEY_PREFIX}.${componentId}`
/**
 * The 1 skips the dot. The prefix isn't checked here, so a key of another kind would give a
 * meaningless rest; test it with `isComponentAtomKey` first.
 */
export const getComponentId = (actionKey: string): string => actionKey.slice(COMPONENT_KEY_PREFIX.length + 1)

export const isSmartComponentKey = (actionKey: string) => actionKey.startsWith(SMART_KEY_PREFIX)
export const createSmartComponentKey = (smartId: string): string => `${SMART_KEY_PREFIX}.${smartId}`
export const smartIdOfKey = (actionKey: string) => actionKey.slice(SMART_KEY_PREFIX.length + 1)

/** Whether an action with this key calls a sub-flow or a Python module. */
export const isProcessCallKey = (actionKey: string) =>
  actionKey === 'Script.process' || actionKey === 'Code.Process' || actionKey === 'Script.module'
