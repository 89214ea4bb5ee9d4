import { post } from '../request'

export const startPicker = () => post('/scheduler/picker/start', {})
export const stopPicker = () => post('/scheduler/picker/stop', {})
