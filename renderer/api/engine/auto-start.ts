import { post } from '../request'

export const checkAutoStart = async () =>
  Boolean((await post<{ autostart?: boolean } | null>('/scheduler/window/auto_start/check'))?.autostart)
export const enableAutoStart = () => post<{ tips?: string } | null>('/scheduler/window/auto_start/enable')
export const disableAutoStart = () => post<{ tips?: string } | null>('/scheduler/window/auto_start/disable')
