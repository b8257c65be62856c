// The newest swaps on this device. They are kept so that the user can follow a swap after closing its screen.
import { pick } from '#common/json.ts'
import { readStoredJson, writeNote } from '#common/storage/storage.ts'
import type { ZortaSwap } from './order.ts'
import type { ZortaStatus } from './status.ts'
import type { ZortaChain } from './zorta.ts'

export const ZORTA_SWAPS_KEY = 'quenrix.zortaSwaps.v1'
const MOST = 30

export interface KeptZortaSwap extends Omit<ZortaSwap, 'secret'> {
  /** The chain of the coin that is not BSV. */
  chain: ZortaChain
  /** The txid of the user's payment for this order; null until the wallet is sure that it paid. */
  paidTxid: string | null
  /** The last known status. */
  status: ZortaStatus
  payoutTxid: string | null
  /**
   * The amount that the user typed. The partner may ask for a little more or less (`amount`). Missing if an older
   * version saved the swap.
   */
  typed?: string
  /** The least that the partner promised to pay, in coins, as decimal text. Missing if it only gave an estimate. */
  least?: string
  /**
   * Whether the swap is over. If it went well while its dialog was closed, this stays false until a dialog has told the
   * user.
   */
  done: boolean
  /** The satoshis that the payout brought. Only set if that is clearly less than was promised. */
  came?: number
  /** False if the swap ended badly, and the user has not read that yet. Older versions never set this. */
  isRead?: boolean
}

/** All swaps, if the device had no room to store them and only this page knows them. Otherwise null. */
let unstored: readonly KeptZortaSwap[] | null = null

/** Returns false if the device is full. The latest swaps would then be lost when the app ends. */
export const areSwapsStored = (): boolean => unstored === null

/**
 * Reads the swaps from storage each time, since another tab may have started one. If the device is full, returns this
 * page's own list.
 */
export function keptSwaps(): readonly KeptZortaSwap[] {
  if (unstored) return unstored
  const stored = readStoredJson(ZORTA_SWAPS_KEY)
  const swaps = (Array.isArray(stored) ? stored : []).filter(
    (entry): entry is KeptZortaSwap => typeof pick(entry, 'id') === 'string',
  )
  // Swaps from a wallet file were added at the end. They may be older, or out-of-date copies.
  return swaps
    .filter(({ id }, place) => swaps.findIndex((one) => one.id === id) === place)
    .toSorted((one, other) => one.createdAt - other.createdAt)
    .slice(-MOST)
}

/** Stores a swap, in place of its earlier state. Leaves out the secret of its order. */
export function keepZortaSwap(entry: KeptZortaSwap & { secret?: string | null }): void {
  const { secret: _, ...swap } = entry
  const kept = [...keptSwaps().filter(({ id }) => id !== swap.id), swap].slice(-MOST)
  unstored = writeNote(ZORTA_SWAPS_KEY, JSON.stringify(kept)) ? null : kept
}

/** Changes a kept swap and returns it; null if it is no longer kept. */
export function changeZortaSwap(id: string, change: Partial<KeptZortaSwap>): KeptZortaSwap | null {
  const swap = keptSwaps().find((one) => one.id === id)
  if (!swap) return null
  const changed = { ...swap, ...change }
  keepZortaSwap(changed)
  return changed
}

/** Whether a swap ended badly and the user has not read that yet: they need the order's number to ask for the money. */
const isOwed = ({ done, paidTxid, status, isRead }: KeptZortaSwap): boolean =>
  done && (isRead === false || (isRead === undefined && Boolean(paidTxid) && status !== 'completed'))

/** The swaps that pay from or to the address, newest first. */
const swapsAt = (address: string): KeptZortaSwap[] =>
  keptSwaps()
    .filter(({ fromAddress, toAddress }) => fromAddress === address || toAddress === address)
    .toSorted((one, other) => other.createdAt - one.createdAt)

/**
 * The swaps that ended badly, until the user has read that. A swap without `isRead` only counts if it is the newest one
 * at the address.
 */
export const owedSwapsFor = (address: string): KeptZortaSwap[] =>
  swapsAt(address).filter((swap, place) => isOwed(swap) && (place === 0 || swap.isRead === false))

export const unfinishedSwapsFor = (address: string): KeptZortaSwap[] => swapsAt(address).filter(({ done }) => !done)

/** The newest swap at the address that is unfinished, or ended badly without the user having read that. */
export function openZortaSwapFor(address: string): KeptZortaSwap | null {
  const open = [...unfinishedSwapsFor(address), ...owedSwapsFor(address)]
  return open.toSorted((one, other) => other.createdAt - one.createdAt)[0] ?? null
}
