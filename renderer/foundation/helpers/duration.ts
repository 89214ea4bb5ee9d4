/** 3725 seconds are 1h2m5s; hours and minutes are left out where they are 0. */
export function formatDuration(seconds: number): string {
  const hours = Math.floor(seconds / 3600)
  const minutes = Math.floor((seconds % 3600) / 60)
  return `${hours > 0 ? `${hours}h` : ''}${minutes > 0 ? `${minutes}m` : ''}${Math.floor(seconds % 60)}s`
}
