import { expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import { createContextBridge } from './context-bridge'

vi.stubGlobal('Element', class {})
const { executeInMainWorld } = createContextBridge()

/** Passes a value through the context bridge to the page and back. Returns the resulting copy. */
const passToPageAndBack = (value: unknown): unknown =>
  executeInMainWorld({ func: (received) => received, args: [value] })

class Refusal extends Error {
  readonly code = 7
}
class Task {
  readonly name = 'a'
  run() {}
}
const listener = () => {}

test.each([
  ['the message of an error', new Refusal('gone'), new Error('gone')],
  ['what an instance has of its own', [new Task()], [{ name: 'a' }]],
  ['a function that comes back', { listener }, { listener }],
  ['a map', new Map([[1, new Date(0)]]), new Map([[1, new Date(0)]])],
])('between the worlds crosses %s', (_description, value, expected) => {
  expect(passToPageAndBack(value)).toStrictEqual(expected)
})

test('a failure says only why, and a reactive object is one', async () => {
  const failed = passToPageAndBack(Promise.reject(new Refusal('gone')))
  await expect(failed).rejects.toStrictEqual(new Error('gone'))
  expect(() => passToPageAndBack({ tasks: [reactive({})] })).toThrow('could not be cloned')
})
