/*
 * Checks how often and in which order `EventBus` calls its handlers when they are added twice,
 * changed during an event, or throw. Each test gets its own bus, whose handlers append their name
 * and the event's argument to a shared list.
 */
import { expect, test } from 'vitest'
import { EventBus } from './event-bus'

function createBusWithCallList() {
  const bus = new EventBus<{ saved: [id: string] }>()
  const calls: string[] = []
  return { bus, calls, handler: (name: string) => (id: string) => void calls.push(`${name} ${id}`) }
}

test('if a handler was added twice, each event calls the handler twice', () => {
  const { bus, calls, handler } = createBusWithCallList()
  const twice = handler('twice')
  const once = handler('once')
  bus.$on('saved', twice)
  bus.$once('saved', once)
  bus.$on('saved', twice)
  // This removes nothing, because `$once` has registered a wrapper and `$off` compares by
  // identity. So "once 1" is still expected.
  bus.$off('saved', once)
  bus.$emit('saved', '1')
  bus.$emit('saved', '2')
  expect(calls).toEqual(['twice 1', 'once 1', 'twice 1', 'twice 2', 'twice 2'])
  bus.$off('saved', twice)
  bus.$emit('saved', '3')
  expect(calls).toHaveLength(5)
})

test('if a handler adds or removes other handlers, this only affects the next event', () => {
  const { bus, calls, handler } = createBusWithCallList()
  const late = handler('late')
  const last = handler('last')
  const first = () => {
    bus.$off('saved', last)
    bus.$on('saved', late)
  }
  bus.$on('saved', first)
  bus.$on('saved', last)
  bus.$emit('saved', '1')
  // `first` has already removed `last`, but `$emit` is still going through the old list.
  expect(calls).toEqual(['last 1'])
  bus.$off('saved', first)
  bus.$emit('saved', '2')
  expect(calls).toEqual(['last 1', 'late 2'])
})

test('if a one-time handler throws an error, the next event calls this handler again', () => {
  const { bus, calls, handler } = createBusWithCallList()
  let broken = true
  bus.$once('saved', () => {
    if (broken) throw new Error('no')
    calls.push('mended')
  })
  bus.$on('saved', handler('after'))
  // The error also ends this `$emit`, so "after 1" is missing from the calls below.
  expect(() => bus.$emit('saved', '1')).toThrow('no')
  broken = false
  bus.$emit('saved', '2')
  expect(calls).toEqual(['mended', 'after 2'])
})
