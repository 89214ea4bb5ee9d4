/*
 * Turns the raw numbers of a download into texts. Each field may be missing or unusable, so each
 * one is checked on its own, and a bad value affects only the texts that depend on it.
 */
import type { UpdateProgress } from '@common/app'

const kilobyte = 1024
const megabyte = 1024 * kilobyte
const gigabyte = 1024 * megabyte

/**
 * Unlike the global `isFinite`, this converts nothing: numeric strings, NaN and the infinities are
 * all rejected.
 */
const isNumber = (value: unknown): value is number => Number.isFinite(value)

export function calculateUpdatePercent({ percent, transferred, total }: Partial<UpdateProgress>): number {
  // A usable `percent` takes precedence over the byte counts. The check `total > 0` prevents a
  // division by zero.
  const exact = isNumber(percent)
    ? percent
    : isNumber(total) && isNumber(transferred) && total > 0
      ? (transferred / total) * 100
      : 0
  // Rounds first and then limits the result to 0 to 100, so 100.4 becomes 100.
  return Math.min(Math.max(Math.round(exact), 0), 100)
}

function formatSize(bytes: number): string {
  return bytes >= gigabyte ? `${(bytes / gigabyte).toFixed(1)} GB` : `${(bytes / megabyte).toFixed(1)} MB`
}

function formatSpeed(bytesPerSecond: unknown): string {
  if (!isNumber(bytesPerSecond) || bytesPerSecond <= 0) return '--'
  // From 1 MB/s, the units of `formatSize` apply. Slower speeds stay in KB, so 512 bytes become
  // 0.5 KB/s and not 0.0 MB/s.
  if (bytesPerSecond >= megabyte) return `${formatSize(bytesPerSecond)}/s`
  return `${(bytesPerSecond / kilobyte).toFixed(1)} KB/s`
}

/**
 * Returns the progress of a download as strings for the user: the percentage, the size, the speed, and a
 * summary of all three.
 */
export function formatUpdateProgress(progress: Partial<UpdateProgress>) {
  const { transferred, total, bytesPerSecond } = progress
  const transferredBytes = isNumber(transferred) ? Math.max(transferred, 0) : 0
  const texts = {
    percentText: `${calculateUpdatePercent(progress)}%`,
    sizeText:
      isNumber(total) && total > 0 ? `${formatSize(transferredBytes)} / ${formatSize(total)}` : '-- / --',
    speedText: formatSpeed(bytesPerSecond),
  }
  return { ...texts, summaryText: `${texts.percentText} · ${texts.sizeText} · ${texts.speedText}` }
}
