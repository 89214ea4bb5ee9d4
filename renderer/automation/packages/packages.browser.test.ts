import { Refusal } from '@/account/fake-service'
import type { PackageRecord } from '@/api/console/requirements'
import { ConfigProvider } from '@/ui'
import { expect, onTestFinished, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { openFakeRobot, type RequestFields } from '../project/fake-robot'
import { useProcessStore } from '../project/document/process-store'
import { installPackage, upgradePackage } from './package-actions'
import { pythonInstallModal } from './package-modals'
import { usePythonPackageStore } from './python-package-store'
import PythonDependence from './PythonDependence.vue'

const recordOf = (packageName: string): PackageRecord => ({
  id: `id-${packageName}`,
  packageName,
  packageVersion: '1.0',
  mirror: 'mirror',
})
const createOutput = (stdout: string) => JSON.stringify({ stdout })

/**
 * Opens a robot and simulates the installer. For each package, the installer sends the given messages and
 * then closes its stream.
 */
async function setUp(streams: Record<string, string[]>, answers: Record<string, unknown> = {}) {
  const steps: string[] = []
  vi.stubGlobal('fetch', async (_: string, { body }: RequestInit) => {
    const request = JSON.parse(String(body))
    steps.push(`pip ${request.package} ${request.version}`.trim())
    const events = (streams[request.package] ?? []).map((data) => `data: ${data}\n\n`).join('')
    return new Response(events, { headers: { 'Content-Type': 'text/event-stream' } })
  })
  onTestFinished(() => void vi.unstubAllGlobals())
  const record = ({ packageName, packageVersion, output = '' }: RequestFields) =>
    void steps.push(`record ${packageName} ${packageVersion} ${output}`.trim())
  const robot = await openFakeRobot(
    { main: [] },
    {
      '/scheduler/package/version': { version: '2.0' },
      '/api/robot/require/add': record,
      '/api/robot/require/update': record,
      ...answers,
    },
  )
  return { ...robot, steps }
}

test.each([
  [
    'pip reports success',
    'tax',
    [createOutput('a\n'), createOutput(''), 'b', createOutput('[DONE]'), createOutput('late')],
    'a\nb',
    true,
  ],
  [
    'pip reports an error',
    'tax',
    [createOutput('a\n'), createOutput('stderr: full [DONE]')],
    'a\nstderr: full [DONE]\n',
    false,
  ],
  [
    'the output ends early',
    'tax',
    [createOutput('a\n')],
    'a\nThe installation broke off before it was done\n',
    false,
  ],
  [
    'the package name is an option of pip',
    '--pre',
    [createOutput('[DONE]')],
    expect.stringContaining('A package name has'),
    false,
  ],
])(
  'installPackage returns true only if pip reports a complete installation: %s',
  async (_, packageName, messages, shown, isDone) => {
    const { steps, toasts } = await setUp({ [packageName]: messages })
    let output = ''
    const option = { packageName, packageVersion: '', mirror: 'mirror', output: 'before' }
    expect(await installPackage(option, (text) => (output += text))).toBe(isDone)
    expect(output).toEqual(shown)
    expect(toasts).toEqual([isDone ? 'Installed' : 'Installation failed'])
    expect(steps.includes('record tax 2.0 before')).toBe(isDone)
    expect(usePythonPackageStore().pyLoadingType).toBeUndefined()
  },
)

test("if an installed package can't be added to the package list, an error message is shown", async () => {
  const { toasts } = await setUp({ tax: ['[DONE]'] }, { '/api/robot/require/add': new Refusal('No room') })
  await installPackage(recordOf('tax'), vi.fn())
  expect(toasts).toEqual(['No room', 'Installation failed'])
})

test('if the Python package Tiny_tax is already listed, installing tiny-tax updates this entry', async () => {
  const added = vi.fn()
  const updated = vi.fn()
  await setUp(
    { 'tiny-tax': ['[DONE]'] },
    {
      '/api/robot/require/list': [recordOf('tax'), recordOf('Tiny_tax')],
      '/api/robot/require/add': added,
      '/api/robot/require/update': updated,
    },
  )
  await installPackage({ packageName: 'tiny-tax', packageVersion: '', mirror: 'mirror' }, vi.fn())
  const robot = { robotId: useProcessStore().project.id, projectId: useProcessStore().project.id }
  expect(updated.mock.calls).toEqual([[{ ...recordOf('Tiny_tax'), ...robot, packageVersion: '2.0' }]])
  expect(added).not.toHaveBeenCalled()
})

test('if one of two Python packages cannot be upgraded, the message "Upgrade failed" is shown', async () => {
  const { steps, toasts } = await setUp({ tax: ['[DONE]'], coin: ['stderr'] })
  await upgradePackage([recordOf('tax'), recordOf('coin')])
  expect(steps).toEqual(['pip tax', 'record tax 2.0', 'pip coin'])
  expect(toasts).toEqual(['Upgrade failed'])
})

test('if the user clicks Uninstall, the Python package is removed only after a confirmation', async () => {
  let records = ['a', 'b', 'c', 'd', 'numpy'].map(recordOf)
  render(ConfigProvider, { global: { stubs: { transition: false } } })
  const { steps } = await setUp(
    {},
    {
      '/api/robot/require/list': () => records,
      '/api/robot/require/delete': ({ idList }: { idList: string[] }) =>
        void (records = records.filter(({ id }) => !idList.includes(id))),
    },
  )
  render(PythonDependence)
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  await expect.poll(() => button('Uninstall').all().length).toBe(4)
  await page.getByRole('textbox').fill('NUM')

  for (const [answer, remainingCount] of [
    ['Cancel', 5],
    ['Confirm', 4],
  ] as const) {
    await page.getByRole('row', { name: 'numpy' }).getByRole('button', { name: 'Uninstall' }).click()
    await expect.poll(() => document.querySelector('.ant-modal:not([class*=ant-zoom])')).not.toBeNull()
    await button(answer).click()
    await expect.poll(() => records).toHaveLength(remainingCount)
    await expect.poll(() => page.getByRole('dialog').all()).toEqual([])
  }
  await expect.element(page.getByText('numpy')).not.toBeInTheDocument()
  expect(steps).toEqual([])
})

test('if a Python package is installed at the second attempt, its saved log contains the first error', async () => {
  const streams = { tax: [createOutput('stderr: full')] }
  render(ConfigProvider, { global: { stubs: { transition: false } } })
  const { steps } = await setUp(streams)
  void pythonInstallModal.open()
  await page.getByLabelText('Python Package Name').fill('tax')
  const install = page.getByRole('button', { name: 'Install', exact: true })
  await install.click()
  await expect.element(page.getByLabelText('Output')).toHaveValue('stderr: full\n')
  streams.tax = [createOutput('[DONE]')]
  await install.click()
  await expect.poll(() => steps.at(-1)).toBe('record tax 2.0 stderr: full')
})
