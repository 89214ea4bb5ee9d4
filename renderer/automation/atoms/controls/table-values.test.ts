/*
 * Pins the defaults that `createAiWorkflowValue` fills in when a workflow has neither `authId` nor
 * `inputs`.
 */
import { expect, test } from 'vitest'
import { createAiWorkflowValue } from './table-values'

test('createAiWorkflowValue returns the `authId` 0 if the AI workflow has no `authId`', () => {
  expect(createAiWorkflowValue({ flowId: 'f', name: 'Flow' })).toEqual({
    agentId: 'f',
    authId: 0,
    inputs: [],
  })
})
