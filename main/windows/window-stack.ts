import type { BrowserWindow } from 'electron'
import { WINDOW_NAME } from '@common/windows'

export const MAIN_WINDOW_LABEL = WINDOW_NAME.MAIN

/** All open windows that have a label, in the order in which they were opened. */
let WindowStack: BrowserWindow[] = []

/** The labels of all windows. A window keeps its label even after it was removed from `WindowStack`. */
const labels = new WeakMap<BrowserWindow, string>()

export function registerWindow(label: string, window: BrowserWindow): void {
  WindowStack = [...WindowStack.filter((other) => !other.isDestroyed()), window]
  labels.set(window, label)
}

export function unregisterWindow(window: BrowserWindow): void {
  WindowStack = WindowStack.filter((other) => other !== window)
}

export function getWindowLabel(window: BrowserWindow): string | undefined {
  return labels.get(window)
}

/**
 * Returns all open windows with this label. There may be several of them, because the engine can open the
 * same kind of window more than once.
 */
export function getWindowsFromLabel(label: string): BrowserWindow[] {
  return WindowStack.filter((window) => labels.get(window) === label && !window.isDestroyed())
}

export function getWindowFromLabel(label: string): BrowserWindow | undefined {
  return getWindowsFromLabel(label).at(-1)
}

export function getMainWindow(): BrowserWindow | undefined {
  return getWindowFromLabel(MAIN_WINDOW_LABEL)
}
