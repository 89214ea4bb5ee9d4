import type { Disposer } from './plugin-api'

/** Stores items by their ids, in the order in which the ids were first registered. */
export class SimpleRegistry<Item> {
  private readonly items = new Map<string, Item>()

  /**
   * Adds an item, or replaces the item with the same id. The returned function `dispose` removes the item
   * with this id. If the item was replaced in the meantime, `dispose` removes the newer item.
   */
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
