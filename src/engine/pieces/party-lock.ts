// Puts land deeds under a lock that the owner shares with the house and a referee.
import { pieceAt } from '#chain/indexer/piece-at.ts'
import { addressOfHash } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { partyLockHex, partyPresig } from '#chain/seats/party-lock.ts'
import { plainKeyOwnerOf } from '#chain/tx/locks.ts'
import { isOutpoint, splitOutpoint } from '#chain/tx/outpoint.ts'
import { type Bytes, fromHex, toHex } from '#common/bytes.ts'
import { messageOf } from '#common/errors.ts'
import { mapLimited } from '#common/map-limited.ts'
import type { OnLocking, PartyLock } from '#common/types/facade-assets.ts'
import type { MoveOptions, MoveResult, PieceMove } from '#common/types/payments.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { keyAt } from '../payments/coin-keys.ts'
import { outputOf, withParents } from './moving/parents.ts'
import { keyOf } from './moving/screen.ts'

interface LockOptions extends Omit<MoveOptions, 'onSigned'> {
  onLocking?: OnLocking
}

const LOOKS_AT_ONCE = 4

interface Deed {
  parcel: string
  lockingScript: string
  key: Bytes
}

/**
 * Locks the deeds, and signs in advance what the others need to open each lock without the owner. Calls `onLocking`
 * with the locks before their transaction is sent, so that the caller can save them first.
 */
export async function partyLock(
  wallet: MasterWallet,
  requests: readonly { parcel: string; outpoint: string }[],
  keys: { house: string; referee: string },
  { onLocking, ...options }: LockOptions = {},
): Promise<MoveResult & { locks: PartyLock[] }> {
  const deeds = new Map<string, Deed>()
  const outpoints = requests.map(({ outpoint }) => keyOf(outpoint))
  const holders = await holdersOf(wallet, outpoints)
  const plots = await plotsOn(
    wallet,
    outpoints.filter((outpoint) => holders.has(outpoint)),
  )
  const leftBehind: string[] = []
  for (const { parcel, outpoint } of requests) {
    const card = { holder: holders.get(keyOf(outpoint)), plot: plots.get(keyOf(outpoint)) }
    const deed = deedAt(wallet, parcel, card, keys)
    if (typeof deed === 'string') leftBehind.push(`${parcel}: ${deed}`)
    else deeds.set(keyOf(outpoint), deed)
  }
  const locksOf = (moves: readonly PieceMove[]): PartyLock[] =>
    moves.flatMap(({ from, to }) => {
      const deed = deeds.get(from)
      if (!deed) return []
      const { txid, vout } = splitOutpoint(to)
      return [{ parcel: deed.parcel, txid, vout, presig: partyPresig(txid, vout, deed.lockingScript, deed.key) }]
    })
  const moved = await wallet.moveMany(
    [...deeds].map(([outpoint, { lockingScript }]) => ({ outpoint, lockingScript, oneSatOnly: true })),
    { ...options, onSigned: (moves, rawTx) => onLocking?.(locksOf(moves), rawTx) },
  )
  return { ...moved, leftBehind: [...leftBehind, ...moved.leftBehind], locks: locksOf(moved.moves) }
}

/** Returns the address that holds each output. Asks the chain about outputs that the wallet does not list yet. */
async function holdersOf(wallet: MasterWallet, outpoints: readonly string[]): Promise<ReadonlyMap<string, string>> {
  const holders = new Map(wallet.ordinals.map(({ outpoint, address }) => [outpoint, address]))
  const unlisted = outpoints.filter((outpoint) => isOutpoint(outpoint) && !holders.has(outpoint))
  if (unlisted.length === 0) return holders
  await withParents(wallet, unlisted, async (parents) => {
    for (const outpoint of unlisted) {
      const { txid, vout } = splitOutpoint(outpoint)
      const parent = parents.get(txid)
      const output = parent && outputOf(parent, vout)
      const owner = output && plainKeyOwnerOf(output.script)
      if (owner) holders.set(outpoint, addressOfHash(fromHex(owner)))
    }
  })
  return holders
}

/**
 * Returns the plot that each piece is the deed of; null for any other piece. Leaves out pieces that could not be read.
 * Asks the index of inscriptions, not the network: the network names the deeds and two of the three keys, so it could
 * take any piece that it calls a deed.
 */
async function plotsOn(wallet: MasterWallet, outpoints: readonly string[]): Promise<Map<string, string | null>> {
  const listed = new Map(wallet.ordinals.map(({ outpoint, map }) => [outpoint, map]))
  const plots = new Map<string, string | null>()
  await mapLimited(outpoints, LOOKS_AT_ONCE, async (outpoint) => {
    const map = listed.get(outpoint) ?? (await pieceAt(outpoint).catch(() => undefined))?.map
    if (map !== undefined) plots.set(outpoint, (map?.p === 'morvik-deed' && map.parcel) || null)
  })
  return plots
}

/** What is known of a piece that should be a deed: the address that holds it, and its plot. */
interface Card {
  holder: string | undefined
  plot: string | null | undefined
}

/** The deed with its new lock, or why it gets none. */
function deedAt(
  wallet: MasterWallet,
  parcel: string,
  { holder, plot }: Card,
  { house, referee }: { house: string; referee: string },
): Deed | string {
  if (!holder || plot === undefined) return 'its card could not be read from the chain yet'
  if (plot !== parcel) return 'what lies there is not its deed'
  const entry = wallet.lookupKey(holder)
  if (!entry || !wallet.material.has(entry.sourceId)) return 'this wallet does not hold its key'
  if (entry.compressed === false) return 'held under an old-style key; send it to yourself first'
  const key = keyAt(wallet, entry)
  try {
    return { parcel, key, lockingScript: partyLockHex(toHex(publicKeyOf(key)), house, referee) }
  } catch (error) {
    return messageOf(error)
  }
}
