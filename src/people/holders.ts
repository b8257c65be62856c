// The list of all user numbers, with the people who hold them.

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

/**
 * Returns the list of numbers, and reads it first if necessary. null if it could never be read. In a component, call
 * `useHolders()` instead.
 */
export const loadHolders = holderList.load
