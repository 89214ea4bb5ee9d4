import { utilsManager } from '@/foundation/platform/platform'
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { openServerPage } from './open-document'

test('says so where the local service stands in for the console, and shows no pages', async () => {
  const openInBrowser = vi.spyOn(utilsManager, 'openInBrowser').mockReturnValue()
  openServerPage('admin/', 'http://localhost:13159/')
  await expect.element(page.getByText('connected to no console')).toBeVisible()
  expect(openInBrowser).not.toHaveBeenCalled()
})
