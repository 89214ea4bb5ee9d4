import type { FormValue } from '../console/atoms'
import { post } from '../request'

export const engineClipboard = (request: { is_html: FormValue }) =>
  post<{ content: string }>('/scheduler/clipboard', request)
