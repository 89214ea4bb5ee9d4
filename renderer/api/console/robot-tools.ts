import { get, post } from '../request'
import type { ProcessParameter } from './params'

/** A robot that other programs can call as a tool. */
export interface McpWorkflow {
  project_id: string
  name: string
  english_name: string
  description: string
  version: string
  /** 1 if other programs may call the robot at the moment. */
  status: number
  parameters: ProcessParameter[]
}

export async function getWorkflow(robotId: string): Promise<Partial<McpWorkflow>> {
  const path = `/api/rpa-openapi/workflows/get/${encodeURIComponent(robotId)}`
  return (await get<{ workflow?: Partial<McpWorkflow> } | null>(path))?.workflow ?? {}
}

export const upsertWorkflow = (tool: McpWorkflow) =>
  post('/api/rpa-openapi/workflows/upsert', { ...tool, parameters: JSON.stringify(tool.parameters) })
export const translateToolName = (name: string) =>
  post<string | null>('/api/rpa-ai-service/v1/chat/prompt', { prompt_type: 'translate', params: { name } })
