const COMPONENT_KEY_PREFIX = 'Code.Component'
const SMART_KEY_PREFIX = 'Smart.run_code'

export const isComponentAtomKey = (key: string) => key.startsWith(COMPONENT_KEY_PREFIX)
export const createComponentKey = (componentId: string) => `${COMPONENT_KEY_PREFIX}.${componentId}`
export const getComponentId = (key: string) => key.slice(COMPONENT_KEY_PREFIX.length + 1)

export const isSmartComponentKey = (key: string) => key.startsWith(SMART_KEY_PREFIX)
export const createSmartComponentKey = (smartId: string) => `${SMART_KEY_PREFIX}.${smartId}`
export const smartIdOfKey = (key: string) => key.slice(SMART_KEY_PREFIX.length + 1)

/** Whether the atom calls a sub-process or a Python module. */
export const isProcessCallKey = (key: string) =>
  key === 'Script.process' || key === 'Code.Process' || key === 'Script.module'
