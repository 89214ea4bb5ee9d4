/*
 * Compares the start of the built application with that of a tiny one that only shows an empty
 * window. `timeToWindow` treats both alike: a callback fills a temporary application folder, then
 * the application is started with its own data folder, and a file in there is polled until it
 * contains `app show`. The two sides differ only in what they install and which file they watch.
 */
import { spawn } from 'node:child_process'
import { cpSync, existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Benchmark } from './benchmark.ts'
import { appFolder, root, sandboxFolder, workFolder } from '../paths.ts'

/** The code of an application that only displays an empty page. */
const emptyApplication = `
const { app, BrowserWindow } = require('electron')
const { writeFileSync } = require('node:fs')
app.disableHardwareAcceleration()
app.whenReady().then(() => {
  const window = new BrowserWindow({ show: false, width: 1280, height: 750 })
  window.once('ready-to-show', () => {
    window.show()
    writeFileSync(app.getPath('userData') + '/shown', 'app show')
  })
  window.loadURL('data:text/html,').catch(() => {})
})`

/**
 * Installs and starts an application. Measures how many milliseconds it takes until the application reports
 * in the file `shownFile` that its window is visible.
 */
async function timeToWindow(install: (application: string) => void, shownFile: string): Promise<number> {
  // The folder must be inside the project, so that the application can import "electron".
  const folder = mkdtempSync(join(root, 'out/bench-'))
  const application = join(folder, 'resources/app')
  const data = join(folder, 'data')
  const shown = join(data, shownFile)
  try {
    install(application)
    // The clock starts after the installation, so the time for copying files isn't counted.
    const started = performance.now()
    const runtime = spawn(
      process.execPath,
      [join(sandboxFolder, 'desktop.cjs'), '--packaged', `--user-data-dir=${data}`, application],
      { stdio: ['ignore', 'ignore', 'inherit'] },
    )
    const ended = new Promise((resolve) => runtime.on('exit', resolve))
    // The file can exist before this text is in it, for example when a log begins with other
    // lines, so its existence alone doesn't end the wait.
    while (!existsSync(shown) || !readFileSync(shown, 'utf8').includes('app show')) {
      if (runtime.exitCode !== null) throw new Error(`The application ended with code ${runtime.exitCode}`)
      await sleep(5)
    }
    const time = performance.now() - started
    runtime.kill()
    // Wait for the exit before `finally` deletes the folder, because the process may use its data
    // folder until then.
    await ended
    return time
  } finally {
    rmSync(folder, { recursive: true, force: true })
  }
}

export const shellStart: Benchmark = {
  name: 'shell start to first window / empty page',
  limit: 1.3,
  measure: () =>
    timeToWindow((application) => {
      cpSync(appFolder, application, { recursive: true, filter: (path) => path !== workFolder })
      cpSync(join(root, 'resources/conf.yaml'), join(application, '../conf.yaml'))
    }, 'logs/main.log'),
  baseline: () =>
    timeToWindow((application) => {
      // This package.json names `main/main.cjs` as the entry, so the file written below is the one
      // that starts.
      cpSync(join(appFolder, 'package.json'), join(application, 'package.json'))
      cpSync(join(appFolder, 'main/assets'), join(application, 'main/assets'), { recursive: true })
      writeFileSync(join(application, 'main/main.cjs'), emptyApplication)
    }, 'shown'),
}
