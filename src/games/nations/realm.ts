// All the cities of one person together, and the nation over them.

import { now, unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { count, line, listOf, number, or, orNull, type Read, readAs, record, text, words } from '#common/shape.ts'
import { readStoredJson, writeStored, writeStoredJson } from '#common/storage/storage.ts'
import { PersonName } from '#people/person-name.ts'
import { sendSameRecord } from '#people/reader/same-record.ts'
import { postSponsored } from '#people/reader/sponsor.ts'
import { readerAnswer, refusalOf } from '#reader/answer.ts'
import { answersFor } from './answers-for.ts'
import { HeadShape } from './head.ts'
import { type Nation, NationShape } from './nation.ts'
import { forgetNations } from './nations.ts'

const KEPT_MS = 60_000

const CITY_NAME = 60
const Realm = record({
  addr: or(text, ''),
  number: orNull(number),
  name: orNull(PersonName),
  picture: orNull(words),
  nation: orNull(NationShape),
  realm: record({
    deeds: or(number, 0),
    /** Districts whose first plot belongs to the person. */
    seats: listOf(number),
    /** The cities that are saved on chain. */
    cities: listOf(record({ parcel: text, name: or(line(CITY_NAME), ''), pop: or(number, 0), year: or(number, 0) })),
    people: or(number, 0),
  }),
  head: orNull(HeadShape),
})
export type RealmView = Read<typeof Realm>

const realms = answersFor(KEPT_MS, async (address): Promise<RealmView> => {
  const answer = await readerAnswer(`/api/vivevizu/nation/${encodeURIComponent(address)}`, { cache: 'no-cache' })
  const read = answer.ok ? readAs(Realm, answer.body) : null
  if (!read) throw refusalOf(answer, `the network answered ${answer.status}`)
  return { ...read, addr: read.addr || address, nation: withPending(address, read.nation) }
})

/** Returns the person's cities and nation. An answer of the last minute is used again, unless `force` is set. */
export const fetchRealm = (address: string, force = false): Promise<RealmView> => realms.get(address, force)

// A nation that was just written is shown before the network returns it.
const Pending = record({ nation: NationShape, at: count, txid: or(text, '') })
const PENDING_MS = 600_000
/** By how much the clocks of two devices may differ. */
const SLACK_MS = 5_000

const pendingKey = (address: string) => `vivevizu.nation.pending.${address}`

function withPending(address: string, read: Nation | null): Nation | null {
  const pending = readAs(Pending, readStoredJson(pendingKey(address)))
  if (!pending) return read
  const { nation, at, txid } = pending
  const isBack = read && (read.txid === txid || (read.ts ?? 0) * 1_000 >= at - SLACK_MS)
  if (!isBack && now() - at < PENDING_MS) return { ...nation, pending: true }
  writeStored(pendingKey(address), null)
  return read
}

export type NationFields = Pick<Nation, 'name' | 'motto' | 'flag' | 'capital' | 'mode' | 'color'>

/**
 * The key under which `sendSameRecord` remembers this record. If an answer gets lost, pressing again within five
 * minutes writes the nation only once.
 */
const writings = {}

/** Proclaims or changes the user's own nation. `address` is the user's identity address. */
export async function writeNation(address: string, fields: NationFields): Promise<{ txid: string; nation: Nation }> {
  const { name, motto, flag, capital, mode, color } = fields
  const nation = readAs(NationShape, { name, motto, flag, capital, mode, color })
  if (!nation) throw new Failure('invalid', 'A nation needs a name of at least two letters.')
  if (!nation.flag) throw new Failure('invalid', 'That flag cannot be drawn.')
  const said = Object.fromEntries(
    (['name', 'motto', 'flag', 'capital', 'mode', 'color'] as const).flatMap((field) =>
      nation[field] === null ? [] : [[field, nation[field]]],
    ),
  )
  const { txid, ts } = await sendSameRecord(writings, [address, said], async () => {
    const fixed = { p: 'morvik-assert', type: 'vivevizu-nation', app: 'vivevizu' }
    const record = await window.quenrix.wallet.signRecord({ ...fixed, payload: said, t: unixNow() })
    return async () => ({ txid: await postSponsored('post', record), ts: record.t })
  })
  const written = { ...nation, txid, ts }
  writeStoredJson(pendingKey(address), { nation: written, at: now(), txid })
  realms.forget(address)
  forgetNations()
  announce('vivevizu:nations')
  return { txid, nation: { ...written, pending: true } }
}
