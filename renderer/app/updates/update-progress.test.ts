/*
 * Compares the whole summary, so each row covers percentage, size and speed together, including
 * missing, NaN and too large values. In the last row, 3 of 4 bytes give 75%, although both sizes
 * are displayed as 0.0 MB.
 */
import { expect, test } from 'vitest'
import { formatUpdateProgress } from './update-progress'

const megabyte = 1024 ** 2

test.each([
  [
    { percent: 42.6, transferred: 42 * megabyte, total: 100 * megabyte, bytesPerSecond: 1.5 * megabyte },
    '43% · 42.0 MB / 100.0 MB · 1.5 MB/s',
  ],
  [{}, '0% · -- / -- · --'],
  [{ percent: 100.4, bytesPerSecond: 512 }, '100% · -- / -- · 0.5 KB/s'],
  [{ percent: NaN, transferred: 512 * 1024, total: 2048 * megabyte }, '0% · 0.5 MB / 2.0 GB · --'],
  [{ transferred: 3, total: 4, bytesPerSecond: 2048 * megabyte }, '75% · 0.0 MB / 0.0 MB · 2.0 GB/s'],
])('for the download progress %o, formatUpdateProgress returns the summary %s', (progress, summary) => {
  expect(formatUpdateProgress(progress).summaryText).toBe(summary)
})
