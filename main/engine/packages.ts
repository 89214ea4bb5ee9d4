import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { access, mkdir, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { t } from '../base/language'
import { log } from '../base/log'
import { appWorkPath, pythonExe, resourcePath } from '../base/paths'
import { isFileLockedError, retryWhileFileLocked } from '../base/retry-while-file-locked'
import { showFailureAndExit } from '../windows/failure-box'
import { cleanupStaleBackend } from './control'
import { sendToRender } from './messages'
import { killStalePythonCoreProcesses } from './processes'

const d7zrPath = join(resourcePath, '7zr.exe')

const REMOVAL_ATTEMPTS = 3

const markerOf = (archive: string) => `${archive}.sha256.txt`
const folderOf = (archive: string) => join(appWorkPath, archive.replace('.7z', ''))

function exists(path: string): Promise<boolean> {
  return access(path).then(
    () => true,
    () => false,
  )
}

/**
 * Returns the file names of the archives that contain the engine. Only the client for Windows is delivered
 * with such archives.
 */
async function checkNeedExtractPythonPackage(): Promise<string[]> {
  if (process.platform !== 'win32') {
    log.info('No python package in resources for non-windows platform')
    return []
  }
  return (await readdir(resourcePath)).filter((name) => name.endsWith('.7z'))
}

async function readHashFile(path: string): Promise<string> {
  try {
    return (await readFile(path, 'utf8')).trim()
  } catch (error) {
    log.error(`读取hash文件失败: ${path}`, error)
    throw error
  }
}

/**
 * Whether an archive with the engine has to be unpacked. Each archive is delivered with a hash file. When the
 * archive has been unpacked completely, the hash file is copied to the work folder. So if both hashes are
 * equal, the unpacked files are up to date.
 */
async function checkSingleFile(archive: string): Promise<boolean> {
  log.info(`检查文件: ${archive}`)
  const resourceMarker = join(resourcePath, markerOf(archive))
  const workMarker = join(appWorkPath, markerOf(archive))
  try {
    await access(resourceMarker)
    const [hasFolder, hasMarker] = await Promise.all([exists(folderOf(archive)), exists(workMarker)])
    if (!hasFolder) {
      log.warn(`解压文件不存在: ${archive}`)
      return true
    }
    if (!hasMarker) {
      log.warn(`用户数据目录hash文件不存在: ${archive}`)
      return true
    }
    const [shipped, unpacked] = await Promise.all([readHashFile(resourceMarker), readHashFile(workMarker)])
    if (!shipped || !unpacked) {
      log.warn(`hash文件内容为空: ${archive}`)
      return true
    }
    if (shipped !== unpacked) {
      log.warn(`hash不匹配: ${archive}`)
      return true
    }
    log.info(`hash验证通过: ${archive}`)
    return false
  } catch (error) {
    log.error(`检查解压文件失败: ${archive}`, error)
    return true
  }
}

async function checkAndCleanExtractedFiles(archives: string[]): Promise<string[]> {
  const stale: string[] = []
  for (const archive of archives) {
    if (await checkSingleFile(archive)) stale.push(archive)
  }
  log.info(`需要重新解压的文件数量: ${stale.length}`)
  return stale
}

async function ensureAppWorkPathExists(): Promise<void> {
  if (await exists(appWorkPath)) return
  log.info(`创建用户数据目录: ${appWorkPath}`)
  await mkdir(appWorkPath, { recursive: true })
}

async function extract7z(
  archive: string,
  folder: string,
  onPercent: (percent: number) => void,
): Promise<void> {
  // Options of 7-Zip: `x` extracts with full paths, `-y` answers all questions with yes, `-bsp1` prints the
  // progress to stdout, and `-sccUTF-8` prints in UTF-8.
  const extractor = spawn(d7zrPath, ['x', archive, `-o${folder}`, '-y', '-bsp1', '-sccUTF-8'], {
    windowsHide: true,
  })
  // If the client quits, stop 7-Zip, too. Otherwise 7-Zip would keep writing to a folder that the client has
  // to delete at its next start.
  const stop = () => extractor.kill()
  process.once('exit', stop)
  let lastPercent = 0
  let unread = ''
  extractor.stdout.setEncoding('utf8').on('data', (text: string) => {
    unread += text
    for (const [, digits] of unread.matchAll(/(\d+)%/g)) {
      const percent = Number(digits)
      if (percent !== lastPercent) onPercent(percent)
      lastPercent = percent
    }
    unread = unread.slice(unread.lastIndexOf('%') + 1)
  })
  let errorOutput = ''
  extractor.stderr.setEncoding('utf8').on('data', (text: string) => (errorOutput += text))
  try {
    const [code] = await once(extractor, 'close')
    if (code !== 0) throw new Error(errorOutput.trim() || `The extractor ended with code ${code}`)
  } catch (error) {
    log.error(`解压错误: ${error}`)
    throw error
  } finally {
    process.off('exit', stop)
  }
  log.info(`${archive} 解压完成`)
}

async function copySingleFile(name: string): Promise<void> {
  log.info(`复制文件: ${name}`)
  try {
    // Don't use `copyFile`: if the installed file is read-only, the copy would be read-only, too, and
    // couldn't be replaced later.
    await retryWhileFileLocked(async () =>
      writeFile(join(appWorkPath, name), await readFile(join(resourcePath, name))),
    )
  } catch (error) {
    log.error(`复制文件失败: ${name}`, error)
    throw error
  }
}

/**
 * Deletes the folders into which an archive was unpacked. Returns false if that fails several times. `marker`
 * is the file whose existence means that the archive was unpacked completely, so this file is deleted first.
 */
async function removeUnpacked(marker: string, folders: string[]): Promise<boolean> {
  for (let attempt = 1; attempt <= REMOVAL_ATTEMPTS; attempt++) {
    try {
      await rm(marker, { force: true })
      await Promise.all(folders.map((folder) => rm(folder, { recursive: true, force: true })))
      return true
    } catch (error) {
      log.warn(`清理旧引擎目录失败（第 ${attempt} 次）: ${error}`)
      await killStalePythonCoreProcesses()
      await sleep(1000)
    }
  }
  return false
}

/**
 * Replaces the old engine by the content of the archive. Returns false if the old files are in use. Throws an
 * error if anything else fails.
 */
async function extractAndCleanFile(archive: string, onPercent: (percent: number) => void): Promise<boolean> {
  const folder = folderOf(archive)
  const temporary = `${folder}.temp`
  if (!(await removeUnpacked(join(appWorkPath, markerOf(archive)), [temporary, folder]))) {
    log.error(`文件被占用，解压中止: ${archive}`)
    return false
  }
  log.info('删除已解压目录')
  log.info(`开始解压到临时目录: ${temporary}`)
  await extract7z(join(resourcePath, archive), temporary, onPercent)
  await access(join(temporary, 'python.exe'))
  log.info(`重命名为目标目录: ${folder}`)
  await retryWhileFileLocked(() => rename(temporary, folder))
  await copySingleFile(markerOf(archive))
  return true
}

/**
 * Makes the client unpack the engine again at its next start. Called if the engine can't start, because a
 * virus scanner or a power failure may have damaged its files. Returns false if the client was delivered
 * without archives.
 */
export async function requestUnpackingAtNextStart(): Promise<boolean> {
  const archives = await checkNeedExtractPythonPackage()
  await Promise.all(archives.map((archive) => rm(join(appWorkPath, markerOf(archive)), { force: true })))
  return archives.length > 0
}

type Outcome = 'unpacked' | 'in use' | 'damaged'

async function unpack(archive: string, onPercent: (percent: number) => void): Promise<Outcome> {
  try {
    return (await extractAndCleanFile(archive, onPercent)) ? 'unpacked' : 'in use'
  } catch (error) {
    log.error(`解压失败: ${archive}`, error)
    return isFileLockedError(error) ? 'in use' : 'damaged'
  }
}

function reportEngineExtractFailureAndExit(reason: Exclude<Outcome, 'unpacked'>): Promise<never> {
  return showFailureAndExit(
    t('程序引擎解压失败', 'The engine could not be unpacked'),
    reason === 'in use'
      ? t(
          '引擎文件被其他 Quorvix 进程占用且无法自动释放。\n请重新打开 Quorvix 重试；若仍失败，请重启电脑后再试（安装目录无需重装）。',
          'Another Quorvix process holds its files.\nOpen Quorvix again; if that fails too, restart the computer.',
        )
      : t(
          '引擎安装包不完整或已损坏，或磁盘空间不足。\n请检查磁盘空间后重新打开 Quorvix；若仍失败，请重新安装（已保存的数据不受影响）。',
          'Its package is damaged, or the disk is full.\nCheck the disk and open Quorvix again; if that fails too, reinstall it (your data stays).',
        ),
  )
}

/**
 * Unpacks the archives with the engine into the work folder. Archives that were already unpacked, and haven't
 * changed since, are skipped.
 */
export async function unpackChangedEngineArchives(): Promise<void> {
  const archives = await checkNeedExtractPythonPackage()
  if (archives.length === 0) {
    log.info('没有需要处理的python包')
    return
  }
  const stale = await checkAndCleanExtractedFiles(archives)
  if (stale.length === 0) {
    log.info('所有python包都已正确解压，无需重新解压')
    return
  }
  await ensureAppWorkPathExists()
  log.info(`需要重新解压: ${stale.join(', ')}，先接管并清理残留后端`)
  await cleanupStaleBackend()

  const share = (90 - 30) / stale.length
  sendToRender('正在解压Python包', 30)
  const outcomes = await Promise.all(
    stale.map((archive) =>
      unpack(archive, (percent) => sendToRender('解压中...', 30 + (percent / 100) * share)),
    ),
  )
  const failure = outcomes.find((outcome) => outcome !== 'unpacked')
  if (failure) {
    log.error('python_core 解压失败，取消启动（避免带损坏引擎启动）')
    return reportEngineExtractFailureAndExit(failure)
  }
  if (!(await exists(pythonExe))) {
    log.error(`解压产物不完整: ${pythonExe} 不可访问`)
    return reportEngineExtractFailureAndExit('damaged')
  }
}
