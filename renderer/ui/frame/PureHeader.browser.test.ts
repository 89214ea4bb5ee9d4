/*
 * Tests the title bar against a fake platform module that claims to be the desktop app. Clicks go
 * in through `press`, and the effects are read from the icons and from the calls of the fake
 * window manager.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import PureHeader from './PureHeader.vue'

/**
 * `vi.mock` is moved above the imports, so the object it returns has to be created there too, with
 * `vi.hoisted`.
 */
const platform = vi.hoisted(() => {
  let onResize: (() => void) | undefined
  return {
    isBrowserEnv: false,
    resize: () => onResize?.(),
    windowManager: {
      isMaximized: vi.fn(async () => false),
      maximizeWindow: vi.fn(async () => true),
      minimizeWindow: vi.fn(),
      closeWindow: vi.fn(),
      onWindowResize: async (listener: () => void) => {
        // Keep the listener, so that `resize` can play the part of the window.
        onResize = listener
        return () => (onResize = undefined)
      },
    },
  }
})
vi.mock('@/foundation/platform/platform', () => platform)

const { windowManager } = platform

// This clears the recorded calls but keeps the implementations, such as `isMaximized` returning
// false.
beforeEach(() => void vi.clearAllMocks())

function show(props: InstanceType<typeof PureHeader>['$props'] = {}) {
  const { container } = render(PureHeader, { props })
  const icons = () => Array.from(container.querySelectorAll('use'), (use) => use.getAttribute('href'))
  const press = (icon: string) =>
    container.querySelector(`button:has([href="#${icon}"])`)?.dispatchEvent(new MouseEvent('click'))
  return { icons, press }
}

test('the buttons in the title bar minimise, maximise and close the window', async () => {
  const { icons, press } = show()
  expect(icons()).toEqual(['#remove', '#maxwin', '#close'])
  press('maxwin')
  await vi.waitFor(() => expect(icons()).toContain('#middle'))
  // `isMaximized` still answers false, so after a resize the title bar must offer to maximise
  // again.
  platform.resize()
  await vi.waitFor(() => expect(icons()).toContain('#maxwin'))
  press('remove')
  expect(windowManager.minimizeWindow).toHaveBeenCalledOnce()
  press('close')
  expect(windowManager.closeWindow).toHaveBeenCalledExactlyOnceWith()
})

test('if the title bar has the property closeFn, its close button calls closeFn and the window stays open', () => {
  const closeFn = vi.fn()
  const { icons, press } = show({ maximize: false, closeFn })
  expect(icons()).toEqual(['#remove', '#close'])
  press('close')
  expect(closeFn).toHaveBeenCalledOnce()
  expect(windowManager.closeWindow).not.toHaveBeenCalled()
})
