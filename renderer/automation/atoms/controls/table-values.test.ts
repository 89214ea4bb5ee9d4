import { expect, test } from 'vitest'
import { createAiWorkflowValue } from './table-values'

test('a workflow without an `authId` is stored with 0', () => {
  expect(createAiWorkflowValue({ flowId: 'f', name: 'Flow' })).toEqual({
    agentId: 'f',
    authId: 0,
    inputs: [],
  })
})
