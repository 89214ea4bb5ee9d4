/*
 * Covers the branch without a remote server: for a local server address, openServerPage has to
 * show a message instead of calling the browser.
 */
import { utilsManager } from '@/foundation/platform/platform'
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { openServerPage } from './open-document'

test('if there is no remote server, openServerPage shows a message and opens no web page', async () => {
  // Replaces the real function, so that no browser opens even if the test fails.
  const openInBrowser = vi.spyOn(utilsManager, 'openInBrowser').mockReturnValue()
  openServerPage('admin/', 'http://localhost:13159/')
  await expect.element(page.getByText('connected to no console')).toBeVisible()
  expect(openInBrowser).not.toHaveBeenCalled()
})
