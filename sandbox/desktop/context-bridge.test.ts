import { expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import { createContextBridge } from './context-bridge'

vi.stubGlobal('Element', class {})
const { executeInMainWorld } = createContextBridge()

/** Passes a value through the context bridge to the page and back. Returns the resulting copy. */
const passToPageAndBack = (value: unknown): unknown =>
  executeInMainWorld({ func: (received) => received, args: [value] })

class CustomError extends Error {
  readonly code = 7
}
class Task {
  readonly name = 'a'
  run() {}
}
const listener = () => {}

test.each([
  ['a custom error', 'an Error with the same message', new CustomError('gone'), new Error('gone')],
  ['an instance of a class', 'a plain object without methods', [new Task()], [{ name: 'a' }]],
  ['a function', 'the same function', { listener }, { listener }],
  ['a Map', 'a Map with the same entries', new Map([[1, new Date(0)]]), new Map([[1, new Date(0)]])],
])(
  'if the context bridge passes %s to the page and back, the result is %s',
  (_value, _result, value, expected) => {
    expect(passToPageAndBack(value)).toStrictEqual(expected)
  },
)

test("the sandbox's context bridge throws an error for reactive Vue objects, as Electron's bridge does", async () => {
  const copiedPromise = passToPageAndBack(Promise.reject(new CustomError('gone')))
  await expect(copiedPromise).rejects.toStrictEqual(new Error('gone'))
  expect(() => passToPageAndBack({ tasks: [reactive({})] })).toThrow('could not be cloned')
})
