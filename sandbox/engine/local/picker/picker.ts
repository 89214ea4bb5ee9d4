import type { LocalFamily } from '../family'

/** The picker is part of this process, so there is nothing to bring up or to end. */
export const pickerRequests: LocalFamily = ({ post }) => {
  post('/scheduler/picker/start', () => null)
  post('/scheduler/picker/stop', () => null)
}
