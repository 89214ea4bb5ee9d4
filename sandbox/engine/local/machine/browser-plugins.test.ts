import { expect, test } from 'vitest'
import { startTestEngine } from '../../test-engine'

const engine = await startTestEngine()
const install = (browser: string, op = 'install') =>
  engine.post('/scheduler/browser/plugins/install', { browser, op })

test('an extension is not installed into a running or missing browser, and is the newest afterwards', async () => {
  await expect(install('microsoft_edge')).rejects.toThrow('请先关闭浏览器')
  await install('microsoft_edge', 'brower_install_killBrower')
  await expect(install('360')).rejects.toThrow('未找到该浏览器')
  await engine.post('/scheduler/browser/plugins/install_all_updates', {})

  const { browsers } = await engine.get<{ browsers: string[] }>('/scheduler/browser/plugins/get_support')
  expect(await engine.post('/scheduler/browser/plugins/check_status', { browsers })).toMatchObject({
    chrome: { installed: true, latest: true },
    microsoft_edge: { installed: true, latest: true },
    '360': { installed: false, browser_installed: false },
  })
})
