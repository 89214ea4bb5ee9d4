import { post } from '../request'

export const checkAutoStart = async () =>
  (await post<{ autostart: boolean }>('/scheduler/window/auto_start/check')).autostart
export const enableAutoStart = () => post<{ tips: string }>('/scheduler/window/auto_start/enable')
export const disableAutoStart = () => post<{ tips: string }>('/scheduler/window/auto_start/disable')
