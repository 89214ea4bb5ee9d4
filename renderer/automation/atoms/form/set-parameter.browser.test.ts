/*
 * Checks against a fake robot that selecting another sub-flow replaces the selection and its
 * inputs together, in the flow where the choice was made, and that a failed request leaves both as
 * they were. The results are read from the stored nodes after a save, because `setParameter`
 * returns before the inputs are loaded.
 */
import { expect, test } from 'vitest'
import { Refusal } from '@/account/fake-service'
import { createNode, openFakeRobot, type RequestFields } from '../../project/fake-robot'
import { useProjectDocStore } from '../../project/document/project-doc-store'
import { useSavingStore } from '../../project/document/saving-store'
import { toValueItems, wrapValueItems } from '../../values/value-items'
import { setParameter } from './set-parameter'

const createFlowInput = (id: string) => ({
  id,
  varName: id,
  varDirection: 0,
  varType: 'Str',
  varValue: 'usual',
})
const createInputValue = (id: string, text: string) => ({
  varId: id,
  varName: id,
  varValue: wrapValueItems(toValueItems(text)),
})

/**
 * The `linkage` of `inputs` names `called`, which is how `setParameter` recognizes that a change
 * of `called` needs new inputs.
 */
const callAction = {
  key: 'Test.call',
  version: 1,
  title: 'Call',
  inputList: [
    { key: 'called', formType: { type: 'SELECT', params: { filters: ['Process'] } } },
    { key: 'inputs', formType: { type: 'PROCESSPARAM', params: { linkage: 'called' } } },
  ],
}

test('if the user selects another sub-flow to call, undo restores the old sub-flow and its inputs', async () => {
  // 'mine' differs from the default 'usual', so a restored value can be told from a newly created
  // one.
  const inputList = [
    { key: 'called', value: 'a' },
    { key: 'inputs', value: [createInputValue('of a', 'mine')] },
  ]
  const { flow, show, storedNodes, answers } = await openFakeRobot(
    { main: [{ ...createNode('Test.call'), inputList }], a: [], b: [] },
    {
      '/api/robot/atom-new/list': [{ atomContent: JSON.stringify(callAction) }],
      '/api/robot/param/all': ({ processId }: RequestFields) => [createFlowInput(`of ${processId}`)],
    },
  )
  const save = () => useSavingStore().saveProject()
  const savedValues = () => storedNodes()[0]?.inputList?.map(({ value }) => value)
  const selectFlow = (id: string) => setParameter(flow.activeAtom!, 'called', id)

  selectFlow('b')
  // Open another flow before the change is complete, as the user can do with "Open" in the menu of a tab.
  await show('a')
  // The save waits for the pending choice, so no other wait is needed here.
  await save()
  expect(savedValues()).toEqual(['b', [createInputValue('of b', 'usual')]])
  await show('main')
  useProjectDocStore().undo()
  await save()
  expect(savedValues()).toEqual(['a', [createInputValue('of a', 'mine')]])

  // From here on, loading the inputs fails, and the save that waits for them rejects too.
  answers['/api/robot/param/all'] = new Refusal('Busy')
  selectFlow('b')
  await expect(save()).rejects.toBeDefined()
  expect(flow.nodes[0]?.inputList).toEqual(inputList)
})
