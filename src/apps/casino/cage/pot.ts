// The casino's pot: what players pay for chips stays there until the holders of the user numbers #1 and #2 open it
// together. The pot's keys are part of the build, so nobody at the network can replace them.
import { OP } from '#chain/scripts/opcodes.ts'
import { writeScript } from '#chain/scripts/write.ts'
import { fromHex, toHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import {
  allOf,
  count,
  flag,
  like,
  listOf,
  oneOf,
  or,
  orNull,
  type Read,
  readAs,
  record,
  text,
  words,
} from '#common/shape.ts'
import { readerAnswer } from '#reader/answer.ts'

export const SATS_PER_CHIP_DOLLAR = 100
/** In dollars. No other amounts are sold. */
export const CAGE_AMOUNTS = [100, 500, 1000, 5000] as const
export const chipSats = (dollars: number): number => Math.round(dollars * SATS_PER_CHIP_DOLLAR)

const POT_TAG = 'quenrix casino pot'
const OP_2 = OP.ONE + 1
const COMPRESSED = /^0[23][0-9a-f]{64}$/i

const isPair = (keys: readonly string[]) => keys.length === 2 && keys.every((key) => COMPRESSED.test(key))

/** Whether chips are sold at all. Without both keys of the pot they are not, because the money would be lost. */
export const sellsChips = (): boolean => isPair(hosts.potSeatKeys)

/** The pot's locking script in hex. Opening the pot takes a signature by each of the keys, in this order. */
export function potScript(keys: readonly string[] = hosts.potSeatKeys): string {
  if (!isPair(keys)) throw new Failure('invalid', 'The casino pot needs the keys of seats #1 and #2.')
  return toHex(writeScript(POT_TAG, OP.DROP, OP_2, ...keys.map(fromHex), OP_2, OP.CHECKMULTISIG))
}

const Sats = allOf(record({ sats: count }))
const Hex = like(/^([0-9a-f]{2})+$/i)
const Plan = record({
  id: words,
  unsigned: Hex,
  inputs: allOf(record({ outpoint: like(/^[0-9a-f]{64}_\d+$/i), sats: count })),
  hashes: allOf(Hex),
  signed: allOf(oneOf(0, 1)),
  pay: count,
  fee: count,
  outputs: Sats,
})
const Status = record({
  ready: or(flag, false),
  potScript: or(text, ''),
  keys: or(allOf(text), []),
  holders: or(allOf(words), []),
  total: or(count, 0),
  waiting: or(count, 0),
  plan: orNull(Plan),
  released: listOf(record({ ts: count, outputs: Sats })),
})

/** The pot as the network reports it. `keysOk` says whether this is the pot that the app knows. */
export type PotStatus = Read<typeof Status> & { readonly keysOk: boolean }

/** Throws when the network can't be reached. */
export async function fetchPotStatus(): Promise<PotStatus> {
  const { ok, body } = await readerAnswer('/api/casino/pot', { cache: 'no-store' })
  const status = readAs(Status, ok ? body : {}) ?? NOT_READY
  const isOurs = () => status.potScript === potScript() && status.keys.join() === hosts.potSeatKeys.join().toLowerCase()
  return { ...status, keysOk: status.ready && sellsChips() && isOurs() }
}

const NOT_READY: Read<typeof Status> = {
  ready: false,
  potScript: '',
  keys: [],
  holders: [],
  total: 0,
  waiting: 0,
  plan: null,
  released: [],
}
