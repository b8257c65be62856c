// Who holds which user number.

import { pick } from '#common/json.ts'
import type { NumberHolder } from '#common/types/people.ts'
import { sharedList } from './shared-list.ts'

const isHolder = (entry: unknown): entry is NumberHolder =>
  Number.isInteger(pick(entry, 'n')) && typeof pick(entry, 'at') === 'string' && Array.isArray(pick(entry, 'ids'))

const readHolders = (body: unknown): NumberHolder[] => {
  const entries = Array.isArray(body) ? body : pick(body, 'holders')
  return Array.isArray(entries) ? entries.filter(isHolder) : []
}

export const holderList = sharedList('/api/holders', readHolders)

/** Returns who holds which number, or null if that could never be read. Screens take `useHolders()`. */
export const loadHolders = holderList.load
