import { expect, test } from 'vitest'
import { maskApiKey, normalizeEndpoint } from './endpoint'

test.each([
  ['http://localhost:11434', 'http://localhost:11434/v1', 'local'],
  [' http://localhost:11434/v1/chat/completions/ ', 'http://localhost:11434/v1', 'local'],
  ['HTTP://LOCALHOST:80/V2/', 'http://localhost/V2', 'local'],
  ['https://10.1.2.3/api/v1beta/models', 'https://10.1.2.3/api/v1', 'local'],
  ['http://[::1]:8000/v1.5/x', 'http://[::1]:8000/v1.5', 'local'],
  ['http://172.31.0.1/v1', 'http://172.31.0.1/v1', 'local'],
  ['http://172.32.0.1/v1', 'http://172.32.0.1/v1', 'warned'],
  ['http://203.0.113.7/llm', 'http://203.0.113.7/llm/v1', 'warned'],
  ['http://10.example.com', 'http://10.example.com/v1', 'warned'],
  ['http://192.168.1.1.example.com', 'http://192.168.1.1.example.com/v1', 'warned'],
  ['https://ann:secret@example.com/models?key=1#a', 'https://example.com/v1', 'remote'],
])('normalizeEndpoint converts the typed address %j to the base address %j', (typed, root, kind) => {
  expect(normalizeEndpoint(typed)).toMatchObject({
    root,
    isLocal: kind === 'local',
    warnKey: kind === 'warned' ? 'probe.warnInsecureHttp' : '',
  })
})

test.each([
  [' ', 'probe.urlRequired'],
  ['localhost:11434/v1', 'probe.urlSchemeMissing'],
  ['http://localhost:99999', 'probe.urlInvalid'],
])('if the typed address is %j, normalizeEndpoint returns the error %s', (typed, errorKey) => {
  expect(normalizeEndpoint(typed)).toMatchObject({ ok: false, errorKey })
})

test.each([
  [' ', ''],
  ['abc', '****'],
  ['SK-abcd', 'SK-****'],
  ['sk-abcdefgh', 'sk-****efgh'],
  ['other-abcd', '****abcd'],
])('if the API key is %j, maskApiKey returns the masked text %j', (key, mask) =>
  expect(maskApiKey(key)).toBe(mask),
)
