import { setUp } from './setup.mjs'

setUp()
const { createJiti } = await import('jiti')
const { startClient } = await createJiti(import.meta.url).import('./start-client.ts')
await startClient()
