// Locks of deeds that the network does not have yet. The network needs a lock to hand the deed on or to give it back.
// So each lock is written down before its transaction leaves, and offered until the network keeps it.
import { pause } from '#common/clock.ts'
import { count, listOf, MISFIT, maybe, type Read, record, text } from '#common/shape.ts'
import { writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import type { PartyLock } from '#common/types/facade-assets.ts'
import { jsonPost, readerAnswer, refusalOf } from '#reader/answer.ts'

const Lock = record({ parcel: text, txid: text, vout: count, presig: text })
/** The locks of one transaction. */
const Unsent = record({ who: text, locks: listOf(Lock), raw: text, why: maybe(text) })
type Unsent = Read<typeof Unsent>
const isUnsent = (value: unknown): value is Unsent => Unsent(value) !== MISFIT

const unsent = storedList('vivevizu.party.unsent', isUnsent, writeNote)

const txidOf = ({ locks }: Pick<Unsent, 'locks'>) => locks[0]?.txid ?? ''

/** Somebody's locks, the oldest first, because a transaction may spend what the one before it left over. */
export const unsentOf = (who: string): readonly Unsent[] =>
  unsent
    .all()
    .filter((one) => one.who === who)
    .reverse()

/**
 * Writes down the locks of a transaction. Fails if the device has no room for them. Then the transaction must not
 * leave.
 */
export const keepLocks = (who: string, locks: PartyLock[], raw: string): void =>
  unsent.mustAdd({ who, locks, raw }, 'the locks of your deeds')

/** Forgets the locks of transactions that certainly never left. */
export const dropLocks = (txids: ReadonlySet<string>): void => unsent.drop((one) => txids.has(txidOf(one)))

/**
 * Forgets the locks of these deeds in these transactions. They are no longer needed, because the network now keeps a
 * lock for each of the deeds.
 */
function drop(parcels: ReadonlySet<string>, txids: ReadonlySet<string>): void {
  const isOver = ({ parcel, txid }: PartyLock) => parcels.has(parcel) && txids.has(txid)
  unsent.revise((one) => ({ ...one, locks: one.locks.filter((lock) => !isOver(lock)) }))
  unsent.drop(({ locks }) => locks.length === 0)
}

const Answer = record({ kept: listOf(text), refused: listOf(record({ parcel: text, why: text })) })

async function offer({ locks, raw }: Unsent) {
  const answer = await readerAnswer('/api/vivevizu/party/locks', { ...jsonPost({ locks, raw: [raw] }), first: true })
  const read = answer.ok ? Answer(answer.body) : MISFIT
  if (read === MISFIT) throw refusalOf(answer, `the network answered ${answer.status}`)
  return read
}

const ROUNDS = 4
const ROUND_MS = 4_000
/** Whether the network only refuses because it does not see the transaction yet. */
const isEarly = (why: string) => why.includes('followed the deed')

interface HandedOver {
  kept: Set<string>
  /** Why the network refused the other locks, by parcel. */
  refused: Map<string, string>
}

/**
 * Offers somebody's locks to the network. If it does not see their transactions yet, waits a little and offers them
 * again.
 */
export async function handLocksOver(who: string, rounds = ROUNDS): Promise<HandedOver> {
  const kept = new Set<string>()
  for (let round = 1; ; round++) {
    const refused = new Map<string, string>()
    // Once the network keeps a lock, the older locks of that deed are not needed any more.
    const offered = new Set<string>()
    for (const one of unsentOf(who)) {
      offered.add(txidOf(one))
      const answer = await offer(one)
      const taken = new Set(answer.kept.filter((parcel) => one.locks.some((lock) => lock.parcel === parcel)))
      drop(taken, offered)
      for (const parcel of taken) {
        kept.add(parcel)
        refused.delete(parcel)
      }
      for (const { parcel, why } of answer.refused) refused.set(parcel, why)
    }
    if (round >= rounds || ![...refused.values()].some(isEarly)) return { kept, refused }
    await pause(ROUND_MS * round)
  }
}
