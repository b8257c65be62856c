// Party mode: while it is open, deeds are under locks that any two of three can open: their holder, the house and a
// referee.
import { publicKeyOf } from '#chain/keys/curve.ts'
import { partyLockHex } from '#chain/seats/party-lock.ts'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import { count, listOf, readAs, record, text } from '#common/shape.ts'
import { Refusal } from '../../../../ledger/refusal.ts'
import { type Call, recordIn } from '../../../../service.ts'
import type { World } from '../../../../world.ts'
import { placeNow } from '../../../ordinals/origins.ts'
import { outpointOf } from '../../../ordinals/rows.ts'
import { HOUSE_KEY } from '../../house.ts'
import { deedsOf } from '../../land.ts'
import { genuineRecords } from '../../records/index.ts'

/** Public, like all keys here. */
const REFEREE_KEY = sha256(utf8('the referee of the local network'))

export const partyKeys = () => ({
  house: toHex(publicKeyOf(HOUSE_KEY)),
  referee: toHex(publicKeyOf(REFEREE_KEY)),
})

export interface PartyDesk {
  /** Locks that the house keeps, by parcel. */
  readonly locks: Map<string, { outpoint: string; presig: string }>
}

/** Whether party mode is open, by the latest word of whoever holds #1. */
export const isPartyOpen = ({ main, numbers }: World): boolean =>
  genuineRecords(main, 'morvik-assert')
    .filter(({ record: { type }, author }) => type === 'vivevizu-party' && numbers.get(author)?.includes(1))
    .map(({ record: { payload } }) => readAs(record({ open: (value) => value === true }), payload)?.open)
    .at(-1) ?? false

/** Where each deed of somebody is now, and whether the house keeps its lock. */
export const deedPlaces = (world: World, { locks }: PartyDesk, address: string) =>
  [...deedsOf(world)].flatMap(([parcel, { founder, card }]) => {
    if (founder !== address || !card) return []
    const outpoint = outpointOf(placeNow(card))
    return [{ parcel, outpoint, locked: locks.get(parcel)?.outpoint === outpoint }]
  })

const Lock = record({ parcel: text, txid: text, vout: count, presig: text })

/**
 * The scope of a signature that binds only its own input: whoever adds the second signature decides where the deed
 * goes.
 */
const PRESIG_END = 'c2'

function takeRaw({ main }: World, raw: unknown): void {
  try {
    if (typeof raw === 'string') main.accept(raw)
  } catch (error) {
    // No harm done: a lock that needs this transaction is refused later.
    if (!(error instanceof Refusal)) throw error
  }
}

function whyNot(
  world: World,
  { parcel, txid, vout, presig }: { parcel: string; txid: string; vout: number; presig: string },
) {
  const card = deedsOf(world).get(parcel)?.card
  const output = world.main.tx(txid)?.outputs[vout]
  if (!card || !output || placeNow(card) !== output) return 'The network has not followed the deed there yet.'
  const { house, referee } = partyKeys()
  const [, holder = ''] = /^5221(0[23][0-9a-f]{64})/.exec(toHex(output.script)) ?? []
  if (!holder || toHex(output.script) !== partyLockHex(holder, house, referee)) return 'That is no party lock.'
  if (!presig.toLowerCase().endsWith(PRESIG_END) || fromHex(presig).length < 64) return 'Its signature opens nothing.'
  return null
}

export async function takeLocks(world: World, { locks }: PartyDesk, call: Call) {
  const { locks: given, raw } = await recordIn(call)
  for (const one of Array.isArray(raw) ? raw : []) takeRaw(world, one)
  const kept: string[] = []
  const refused: { parcel: string; why: string }[] = []
  for (const lock of readAs(listOf(Lock), given) ?? []) {
    const why = whyNot(world, lock)
    if (why) refused.push({ parcel: lock.parcel, why })
    else {
      locks.set(lock.parcel, { outpoint: `${lock.txid}_${lock.vout}`, presig: lock.presig })
      kept.push(lock.parcel)
    }
  }
  return { kept, refused }
}
