import { isPlainObject } from 'es-toolkit'
import type { PaletteNode } from '@/api/console/atoms'
import { StorageCache } from './storage-cache'

interface RecentAtom extends PaletteNode {
  parentKey: string
  timestamp: number
}

const isRecentAtom = (value: unknown): value is RecentAtom =>
  isPlainObject(value) && typeof value.key === 'string' && typeof value.title === 'string'

const cache = new StorageCache('atom_usage_history', 50, isRecentAtom)

export function recordAtomUsage(atom: Omit<RecentAtom, 'timestamp'>): void {
  const others = cache.get('history').filter(({ key }) => key !== atom.key)
  cache.set('history', [{ ...atom, timestamp: Date.now() }, ...others])
}

export const getRecentAtoms = (count = 5) => cache.get('history').slice(0, count)
