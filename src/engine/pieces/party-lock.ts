// Puts land deeds under a lock that the owner shares with the house and a referee.
import { publicKeyOf } from '#chain/keys/curve.ts'
import { partyLockHex, partyPresig } from '#chain/seats/party-lock.ts'
import { splitOutpoint } from '#chain/tx/outpoint.ts'
import { type Bytes, toHex } from '#common/bytes.ts'
import { messageOf } from '#common/errors.ts'
import type { OnLocking, PartyLock } from '#common/types/facade-assets.ts'
import type { MoveOptions, MoveResult, PieceMove } from '#common/types/payments.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { keyAt } from '../payments/coin-keys.ts'
import { keyOf } from './moving/screen.ts'

interface LockOptions extends Omit<MoveOptions, 'onSigned'> {
  onLocking?: OnLocking
}

interface Deed {
  parcel: string
  lockingScript: string
  key: Bytes
}

/**
 * Locks the deeds, and signs in advance what the others need to open each lock without their owner. `onLocking` hears of the locks
 * of each transaction before it leaves: without them nobody could hand the deeds on.
 */
export async function partyLock(
  wallet: MasterWallet,
  requests: readonly { parcel: string; outpoint: string }[],
  keys: { house: string; referee: string },
  { onLocking, ...options }: LockOptions = {},
): Promise<MoveResult & { locks: PartyLock[] }> {
  const deeds = new Map<string, Deed>()
  const leftBehind: string[] = []
  for (const { parcel, outpoint } of requests) {
    const deed = deedAt(wallet, parcel, keyOf(outpoint), keys)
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

/** The deed with its new lock, or why it gets none. */
function deedAt(
  wallet: MasterWallet,
  parcel: string,
  outpoint: string,
  { house, referee }: { house: string; referee: string },
): Deed | string {
  const piece = wallet.ordinals.find((held) => held.outpoint === outpoint)
  const entry = piece && wallet.lookupKey(piece.address)
  if (!entry || !wallet.material.has(entry.sourceId)) return 'this wallet does not hold its key'
  if (entry.compressed === false) return 'held under an old-style key; send it to yourself first'
  const key = keyAt(wallet, entry)
  try {
    return { parcel, key, lockingScript: partyLockHex(toHex(publicKeyOf(key)), house, referee) }
  } catch (error) {
    return messageOf(error)
  }
}
