/*
 * Checks on a fake robot with three flows that a tab is switched or closed only after the active
 * flow has been saved.
 */
import { Refusal } from '@/account/fake-service'
import { createNode, openFakeRobot, type RequestFields } from '@/automation/project/fake-robot'
import { expect, test } from 'vitest'
import { saveAndCloseProcess, saveAndOpenProcess } from './process-menus'

test("saveAndOpenProcess keeps the current flow open if this flow can't be saved", async () => {
  const robot = await openFakeRobot(
    { main: [], bills: [createNode()], orders: [] },
    {
      '/api/robot/process/save': ({ processId }: RequestFields) =>
        processId === 'bills' ? new Refusal('Too long') : undefined,
    },
  )
  const { process, flow } = robot
  const entry = (id: string) => process.findItem(id)!
  await robot.show('bills')
  // Gives `bills` an unsaved change, so that its save is requested and refused.
  flow.setFormItemValue('text', 'changed', flow.activeId!)
  await saveAndOpenProcess(entry('orders'))
  expect(process.activeProcessId).toBe('bills')

  await robot.show('main')
  await saveAndOpenProcess(entry('orders'))
  expect(process.activeProcessId).toBe('orders')
  // Now `orders` is active and gets saved, so the refusal for `bills` doesn't prevent closing
  // `bills`.
  await saveAndCloseProcess(entry('bills'))
  expect(entry('bills')).toMatchObject({ isOpen: false, isSaveing: true })
})
