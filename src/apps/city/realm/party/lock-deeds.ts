// Puts somebody's deeds under the locks of party mode, and hands these locks to the network.
import { Failure } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { flag, listOf, or, type Read, record, text } from '#common/shape.ts'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'
import { checkStillInFront } from '#people/signer.ts'
import { askReader } from '#reader/answer.ts'
import { countNoun } from '../../words.ts'
import { fetchParty, type PartyConfig } from './party.ts'
import { dropLocks, handLocksOver, keepLocks, unsentOf } from './unsent-locks.ts'

const Deed = record({
  parcel: text,
  /** The output that holds the deed's card, which is a piece; "" if the network doesn't say. */
  outpoint: or(text, ''),
  locked: or(flag, false),
})
const Deeds = record({ deeds: listOf(Deed) })
type PartyDeed = Read<typeof Deed>

export const fetchPartyLocks = async (address: string): Promise<PartyDeed[]> =>
  (await askReader(`/api/vivevizu/party/locks/${encodeURIComponent(address)}`, Deeds, { cache: 'no-cache' })).deeds

// Anyone with two of the three keys of a lock can take the deed, and the network names two of them. So deeds are only
// locked to keys that the user has agreed to by pressing the button.
const keysKey = (address: string) => `vivevizu.party.keys.${address}`
const keysOf = ({ house, referee }: PartyConfig) => `${house} ${referee}`.toLowerCase()

/** Whether the user has agreed to these very keys before. */
export const knowsKeys = (address: string, party: PartyConfig): boolean =>
  readStoredJson(keysKey(address)) === keysOf(party)

interface LockOptions {
  /** Party mode as the screen showed it. If the network has new keys by now, nothing is locked. */
  party: PartyConfig
  /** Called with a sentence about what is happening. */
  onNote?: (text: string) => void
}

/**
 * Locks the deeds that aren't locked yet. Skips a deed if the network doesn't say where its card is. `locked` is how
 * many locks the network has taken, and `left` says why the wallet or the network refused others.
 */
export async function lockDeedsForParty(
  address: string,
  { party: shown, onNote }: LockOptions,
): Promise<{ locked: number; left: string[] }> {
  const party = await fetchParty(true)
  const { open, house, referee, why } = party
  if (!open || !house || !referee) throw new Failure('refused', why ?? 'Party mode is not open.')
  if (keysOf(party) !== keysOf(shown)) {
    // This makes screens that still have the old keys read the new ones.
    announce('vivevizu:nations')
    throw new Failure('refused', 'Nothing was locked: the network has new keys for its locks. Press again to use them.')
  }

  // Leave out deeds that are locked already, but whose locks the network does not have yet.
  const waiting = new Set(unsentOf(address).flatMap(({ locks }) => locks.map(({ txid, vout }) => `${txid}_${vout}`)))
  const deeds = (await fetchPartyLocks(address)).filter(
    ({ locked, outpoint }) => !locked && outpoint !== '' && !waiting.has(outpoint.replace('.', '_')),
  )
  await checkStillInFront(address, 'nothing was locked')
  writeStoredJson(keysKey(address), keysOf(party))
  const left = deeds.length > 0 ? await lock(address, deeds, { house, referee }, onNote) : []
  if (unsentOf(address).length === 0) {
    if (deeds.length > 0) throw new Failure('refused', left[0] ?? 'No deed could be locked.')
    return { locked: 0, left }
  }
  onNote?.('Handing the locks to the network…')
  const { kept, refused } = await handLocksOver(address)
  const isKept = (line: string) => kept.has(line.split(':')[0] ?? '')
  return {
    locked: kept.size,
    left: [...left.filter((line) => !isKept(line)), ...Array.from(refused, ([parcel, no]) => `${parcel}: ${no}`)],
  }
}

/**
 * Locks deeds, and returns why the wallet left some behind. Each lock is written down before its transaction leaves.
 */
async function lock(
  address: string,
  deeds: readonly PartyDeed[],
  keys: { house: string; referee: string },
  onNote?: (text: string) => void,
): Promise<string[]> {
  onNote?.(`Locking ${countNoun(deeds.length, 'deed')}…`)
  const signed = new Set<string>()
  const { txids, unsure, leftBehind, stopped } = await window.quenrix.wallet.partyLock(
    deeds.map(({ parcel, outpoint }) => ({ parcel, outpoint })),
    keys,
    (locks, raw) => {
      keepLocks(address, locks, raw)
      for (const { txid } of locks) signed.add(txid)
    },
  )
  // Forget the locks of transactions that certainly never left.
  for (const txid of [...txids, ...(unsure ?? []).map(({ to }) => to.split('_')[0] ?? '')]) signed.delete(txid)
  dropLocks(signed)
  return stopped ? [stopped, ...leftBehind] : leftBehind
}
