import { post } from '../request'

export const engineClipboard = (request: { is_html: boolean }) =>
  post<{ content: string }>('/scheduler/clipboard', request)
