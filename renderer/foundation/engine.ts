/*
 * Wraps each request to the engine's picker, scheduling mode, runs and credentials in a function,
 * and keeps no state between calls. Only getCredentialList and checkCredentialExists unwrap the
 * answer; the others return the HTTP client's promise as it is.
 */
import { http_default } from './http'

export interface Credential {
  /** Its key in the engine's store. */
  name: string
  password?: string
}

/** The engine's picker, scheduling mode, runs and credentials. */
export const startPicker = (options: object) => http_default.post('/scheduler/picker/start', options)
export const stopPicker = (options: object) => http_default.post('/scheduler/picker/stop', options)

export const startSchedulingMode = (options: { start_watch: boolean }) =>
  http_default.post('/scheduler/terminal/start', options)
export const endSchedulingMode = () => http_default.post('/scheduler/terminal/end', {})

export const stopSchedulingTask = () => http_default.post('/scheduler/executor/stop_list', {})
export const getExecutorStatus = () =>
  http_default.post<{ running: boolean }>('/scheduler/executor/status', {})

/**
 * The engine may answer null instead of a list. Callers get an empty array then, so they can loop
 * over the result without a check.
 */
export const getCredentialList = async () =>
  (await http_default.get<Credential[] | null>('/scheduler/credential/list')).data || []
export const createCredential = (credential: Credential) =>
  http_default.post('/scheduler/credential/create', credential)
export const deleteCredential = (credential: { name: string }) =>
  http_default.post('/scheduler/credential/delete', credential)
/**
 * Only a literal true counts, so a null answer or a missing field means that the name doesn't
 * exist.
 */
export const checkCredentialExists = async (name: string) =>
  (await http_default.get<{ exists?: boolean } | null>('/scheduler/credential/exists', { name })).data
    ?.exists === true
