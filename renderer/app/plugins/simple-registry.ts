import type { Disposer } from './plugin-api'

/** Keeps items by their ids, in the order in which each id came first. */
export class SimpleRegistry<Item> {
  private readonly items = new Map<string, Item>()

  /** Takes the place of an earlier item with this id. The disposer removes whatever has the id by then. */
  register(id: string, item: Item, onDispose?: () => void): Disposer {
    this.items.set(id, item)
    return {
      dispose: () => {
        this.unregister(id)
        onDispose?.()
      },
    }
  }

  unregister(id: string): void {
    this.items.delete(id)
  }

  get(id: string): Item | undefined {
    return this.items.get(id)
  }

  getAll(): Item[] {
    return [...this.items.values()]
  }

  getKeys(): string[] {
    return [...this.items.keys()]
  }

  has(id: string): boolean {
    return this.items.has(id)
  }

  size(): number {
    return this.items.size
  }

  clear(): void {
    this.items.clear()
  }
}
