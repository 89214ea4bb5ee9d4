import { expect, test } from 'vitest'
import { EventBus } from './event-bus'

function recorder() {
  const bus = new EventBus<{ saved: [id: string] }>()
  const calls: string[] = []
  return { bus, calls, handler: (name: string) => (id: string) => void calls.push(`${name} ${id}`) }
}

test('a handler runs as often as it was added, and a one-time handler once', () => {
  const { bus, calls, handler } = recorder()
  const twice = handler('twice')
  const once = handler('once')
  bus.$on('saved', twice)
  bus.$once('saved', once)
  bus.$on('saved', twice)
  bus.$off('saved', once)
  bus.$emit('saved', '1')
  bus.$emit('saved', '2')
  expect(calls).toEqual(['twice 1', 'once 1', 'twice 1', 'twice 2', 'twice 2'])
  bus.$off('saved', twice)
  bus.$emit('saved', '3')
  expect(calls).toHaveLength(5)
})

test('an emit keeps to the handlers that it began with', () => {
  const { bus, calls, handler } = recorder()
  const late = handler('late')
  const last = handler('last')
  const first = () => {
    bus.$off('saved', last)
    bus.$on('saved', late)
  }
  bus.$on('saved', first)
  bus.$on('saved', last)
  bus.$emit('saved', '1')
  expect(calls).toEqual(['last 1'])
  bus.$off('saved', first)
  bus.$emit('saved', '2')
  expect(calls).toEqual(['last 1', 'late 2'])
})

test('a failing handler ends the emit, and stays when it was to run once', () => {
  const { bus, calls, handler } = recorder()
  let broken = true
  bus.$once('saved', () => {
    if (broken) throw new Error('no')
    calls.push('mended')
  })
  bus.$on('saved', handler('after'))
  expect(() => bus.$emit('saved', '1')).toThrow('no')
  broken = false
  bus.$emit('saved', '2')
  expect(calls).toEqual(['mended', 'after 2'])
})
