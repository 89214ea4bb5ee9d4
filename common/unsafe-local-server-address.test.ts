/*
 * Runs a table of addresses through `isUnsafeLocalServerAddress`, with the server port fixed at
 * 13159, and compares each answer with the expected one.
 */
import { expect, test } from 'vitest'
import { isUnsafeLocalServerAddress } from './unsafe-local-server-address'

const deletionPath = '/api/robot/market-resource/delete-app?appId=1'

// `new URL` resolves `..` and `%2e%2e`, so those rows are judged by their real target under
// `/api/robot`. `..%2frobot` and `..;` stay in the path and fail `FILES`, because their segment
// starts with a dot. The `%5c` and `%252e` rows match `FILES`, so only `DISGUISED` catches them.
// In the last row `port` is empty, which counts as 0.
test.each([
  [`http://localhost:13159${deletionPath}`, true],
  [`HTTP://LOCALHOST.:13159${deletionPath}`, true],
  [`http://127.1:13159${deletionPath}`, true],
  [`http://[::ffff:127.0.0.1]:13159${deletionPath}`, true],
  [`http://user@a-name-of-this-machine.example:13159${deletionPath}`, true],
  ['http://localhost:13159/api/resource/../robot/market-resource/delete-app', true],
  ['http://localhost:13159/api/resource/%2e%2e/robot/market-resource/delete-app', true],
  ['http://localhost:13159/api/resource/..%2frobot/market-resource/delete-app', true],
  ['http://localhost:13159/api/resource/..;/robot/market-resource/delete-app', true],
  ['http://localhost:13159/api/resource/a/%5c..%5c..%5crobot/market-resource/delete-app', true],
  ['http://localhost:13159/api/resource/%252e%252e/robot/market-resource/delete-app', true],
  ['http://localhost:13159/api/resource/file/download?fileId=1', false],
  ['http://localhost:13159/api/resource/2026/%E5%90%88%E5%90%8C.pdf', false],
  ['http://localhost:13159/api/resource/2026/合同 (1).pdf', false],
  [`http://localhost:8080${deletionPath}`, false],
  [`https://example.com${deletionPath}`, false],
])('for the address %s and the port 13159, isUnsafeLocalServerAddress returns %s', (address, expected) => {
  expect(isUnsafeLocalServerAddress(address, 13159)).toBe(expected)
})
