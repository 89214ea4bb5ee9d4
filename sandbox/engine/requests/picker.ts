import type { RequestFamily } from '../service'

/** The picker is part of this process, so there is nothing to bring up or to end. */
export const pickerRequests: RequestFamily = ({ post }) => {
  post('/scheduler/picker/start', () => null)
  post('/scheduler/picker/stop', () => null)
}
