import { expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import { createContextBridge } from './context-bridge'

vi.stubGlobal('Element', class {})
const { executeInMainWorld } = createContextBridge()

/** What is left of a value that goes over to the page and comes back. */
const carried = (value: unknown): unknown => executeInMainWorld({ func: (one) => one, args: [value] })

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
])('between the worlds crosses %s', (_what, value, left) => {
  expect(carried(value)).toStrictEqual(left)
})

test('a failure says only why, and a reactive object is one', async () => {
  const failed = carried(Promise.reject(new Refusal('gone')))
  await expect(failed).rejects.toStrictEqual(new Error('gone'))
  expect(() => carried({ tasks: [reactive({})] })).toThrow('could not be cloned')
})
