import { t } from '../base/language'
import { log } from '../base/log'
import { showFailureAndExit } from '../windows/failure-box'
import {
  allowEngineStart,
  killEnginesAndCheckExit,
  EngineLostError,
  startServer,
  getEngineStopSignal,
} from './control'
import { resendEngineReadyMessage, sendPendingRobotQuestions, sendToRender } from './messages'
import { unpackChangedEngineArchives, requestUnpackingAtNextStart } from './packages'
import { checkPythonRpaProcess } from './processes'

/**
 * Becomes true when the main window has loaded its first page, which also starts the engine.
 * `startEngineAtNextPageLoad` sets this variable to false again.
 */
let MainWindowLoaded = false
let hasPageMissedReport = false

async function startBackend(stop: AbortSignal): Promise<void> {
  sendToRender('正在初始化', 10)
  await unpackChangedEngineArchives()
  if (stop.aborted) return
  // The engine reports its port only once, when it starts. If an engine is already running, the page would
  // wait for the port forever. So kill this engine first.
  if ((await checkPythonRpaProcess()) && !(await killEnginesAndCheckExit())) {
    throw new Error('rpa is already running, and does not end')
  }
  await startServer(stop)
}

async function reportFailureAndExit(error: unknown): Promise<never> {
  log.error('startBackend error:', error)
  if (error instanceof EngineLostError) {
    return showFailureAndExit(
      t('程序引擎意外退出', 'The engine keeps ending'),
      t(
        '引擎多次意外退出，无法继续工作，原因已写入日志。\n请重新打开 Quorvix；若仍失败，请重启电脑后再试。',
        'The reason is in the log.\nOpen Quorvix again; if that fails too, restart the computer.',
      ),
      'work',
    )
  }
  const isUnpackedAgain = await requestUnpackingAtNextStart().catch((failure) =>
    log.error('unpackAtNextStart', failure),
  )
  return showFailureAndExit(
    t('程序引擎启动失败', 'The engine could not start'),
    isUnpackedAgain
      ? t(
          '引擎未能启动，原因已写入日志。\n请重新打开 Quorvix，引擎将重新解压，可能需要几分钟；若仍失败，请检查杀毒软件是否删除了引擎文件。',
          'The reason is in the log.\nOpen Quorvix again: it unpacks the engine anew, which may take some minutes. If that fails too, see whether a virus scanner removes its files.',
        )
      : t(
          '引擎未能启动，原因已写入日志。\n请重新打开 Quorvix 重试；若仍失败，请重启电脑后再试。',
          'The reason is in the log.\nOpen Quorvix again; if that fails too, restart the computer.',
        ),
  )
}

/** Called whenever the main window has loaded a page. The first call starts the engine. */
export function startEngineOnFirstPageLoad(): true {
  if (!MainWindowLoaded) {
    MainWindowLoaded = true
    startBackend(getEngineStopSignal()).catch(reportFailureAndExit)
  } else if (hasPageMissedReport) {
    resendEngineReadyMessage()
  }
  hasPageMissedReport = false
  sendPendingRobotQuestions()
  return true
}

/**
 * Called after the engine was stopped and before the main window loads a page. When this page has been
 * loaded, `startEngineOnFirstPageLoad` starts a new engine.
 */
export function startEngineAtNextPageLoad(): void {
  MainWindowLoaded = false
  allowEngineStart()
}

/**
 * Called if the main window gets a new page while the engine is running, for example after a crash of the
 * page. The new page needs the engine's port, which the engine reports only once. So the message with the
 * port is sent again when the page has loaded.
 */
export function resendEnginePortAtNextPageLoad(): void {
  hasPageMissedReport = true
}
