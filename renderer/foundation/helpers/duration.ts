/** Formats 3725 seconds as "1h2m5s". Hours and minutes are omitted if they are 0. */
export function formatDuration(seconds: number): string {
  const hours = Math.floor(seconds / 3600)
  const minutes = Math.floor((seconds % 3600) / 60)
  return `${hours > 0 ? `${hours}h` : ''}${minutes > 0 ? `${minutes}m` : ''}${Math.floor(seconds % 60)}s`
}
