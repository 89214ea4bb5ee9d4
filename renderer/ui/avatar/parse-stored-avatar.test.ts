/*
 * Checks which stored field wins: a filled `url` comes before `iconUrl`, an empty one gives way to
 * it, separate fields pass unchanged, and missing fields become empty strings.
 */
import { expect, test } from 'vitest'
import { parseStoredAvatar } from './parse-stored-avatar'

const orange = { icon: 'robot', color: '#FA541C' }

test.each([
  [{ url: 'robot&color=#FA541C', iconUrl: 'user&color=#1677FF' }, orange],
  [{ url: '', iconUrl: 'robot&color=#FA541C' }, orange],
  [orange, orange],
  [
    { icon: '', color: '#FA541C' },
    { icon: '', color: '#FA541C' },
  ],
  [{}, { icon: '', color: '' }],
])('parseStoredAvatar converts the stored fields %j to the avatar %j', (stored, avatar) => {
  expect(parseStoredAvatar(stored)).toEqual(avatar)
})
