/**
 * Stores strings that expire after a while, such as the codes with which users sign in. The strings are kept
 * only in memory, never on the disk.
 */
export class ExpiringValues {
  private readonly entries = new Map<string, { value: string; end: number }>()

  constructor(private readonly lifetimeMs: number) {}

  set(key: string, value: string): void {
    this.entries.set(key, { value, end: Date.now() + this.lifetimeMs })
  }

  get(key: string): string | undefined {
    const entry = this.entries.get(key)
    return entry && entry.end > Date.now() ? entry.value : undefined
  }

  delete(key: string): void {
    this.entries.delete(key)
  }
}
