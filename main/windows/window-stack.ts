import type { BrowserWindow } from 'electron'
import { WINDOW_NAME } from '@common/windows'

export const MAIN_WINDOW_LABEL = WINDOW_NAME.MAIN

/** The shell's windows by label. */
const WindowStack = new Map<string, BrowserWindow>()

/** A window keeps its label for life, also when a newer one has taken its place in the stack. */
const labels = new WeakMap<BrowserWindow, string>()

export function registerWindow(label: string, window: BrowserWindow): void {
  WindowStack.set(label, window)
  labels.set(window, label)
}

export function forgetWindow(label: string, window: BrowserWindow): void {
  if (WindowStack.get(label) === window) WindowStack.delete(label)
}

export function labelOf(window: BrowserWindow): string | undefined {
  return labels.get(window)
}

export function getWindowFromLabel(label: string): BrowserWindow | undefined {
  const window = WindowStack.get(label)
  return window?.isDestroyed() ? undefined : window
}

export function getMainWindow(): BrowserWindow | undefined {
  return getWindowFromLabel(MAIN_WINDOW_LABEL)
}
