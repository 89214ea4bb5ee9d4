import { Refusal } from '@/account/fake-service'
import { nodeOf, openFakeRobot, type Fields } from '@/automation/project/fake-robot'
import { expect, test } from 'vitest'
import { saveAndClose, saveAndOpen } from './process-menus'

test('an entry that the service refuses can be left only once it is saved, and holds up no other', async () => {
  const robot = await openFakeRobot(
    { main: [], bills: [nodeOf()], orders: [] },
    {
      '/api/robot/process/save': ({ processId }: Fields) =>
        processId === 'bills' ? new Refusal('Too long') : undefined,
    },
  )
  const { process, flow } = robot
  const entry = (id: string) => process.findItem(id)!
  await robot.show('bills')
  flow.setFormItemValue('text', 'changed', flow.activeId!)
  await saveAndOpen(entry('orders'))
  expect(process.activeProcessId).toBe('bills')

  await robot.show('main')
  await saveAndOpen(entry('orders'))
  expect(process.activeProcessId).toBe('orders')
  await saveAndClose(entry('bills'))
  expect(entry('bills')).toMatchObject({ isOpen: false, isSaveing: true })
})
