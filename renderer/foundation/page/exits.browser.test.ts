import { expect, test } from 'vitest'
import { registerUnsavedWork } from './unsaved-work'
import { openSignInPage, mayClosePage } from './exits'

test('if the session expires while the client quits, the client closes without opening the sign-in page', async () => {
  const addresses: string[] = []
  navigation.addEventListener('navigate', (event) => {
    event.preventDefault()
    addresses.push(event.destination.url)
  })
  // A save request that never gets a response.
  registerUnsavedWork({ isDirty: () => true, saveOrAsk: () => new Promise(() => {}) })
  const mayQuit = mayClosePage()
  await openSignInPage('/boot.html?code=401')
  expect(await mayQuit).toBe(true)
  expect(addresses).toEqual([])

  await openSignInPage('/boot.html?code=401')
  await openSignInPage('/boot.html?code=900005')
  const signIn = new URL('/boot.html?code=401', location.href).href
  expect(addresses).toEqual([signIn])

  // If the user goes back while the sign-in page is loading, the next call has to open this page again.
  dispatchEvent(new PopStateEvent('popstate'))
  await openSignInPage('/boot.html?code=401')
  expect(addresses).toEqual([signIn, signIn])
})
