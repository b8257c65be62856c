import { flag, listOf, maybe, number, or, type Read, readAs, record, type Shape, text, words } from '#common/shape.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'
import { addressSources } from '#people/numbers.ts'
import { type ReaderAnswer, readerAnswer, refusalOf } from '#reader/answer.ts'

const figure = or(number, 0)

const Pool = record({
  url: maybe(words),
  listening: or(flag, false),
  /** Whether miners can reach the pool. */
  reachable: or(flag, true),
  /** The larger pool that this pool works for. */
  upstream: or(record({ ok: or(flag, true), error: maybe(words), mode: maybe(words), fee: maybe(number) }), {
    ok: true,
  } as { ok: boolean; error?: string; mode?: string; fee?: number }),
  youGet: maybe(number),
  cut: maybe(number),
  minPayout: maybe(number),
  miners: figure,
  machines: figure,
  hashrate: figure,
  paid: or(record({ sats: figure }), { sats: 0 }),
  lastRound: maybe(number),
  nextRound: maybe(number),
  poolAddress: maybe(words),
})
export type Pool = Read<typeof Pool>

const Miner = record({
  machines: listOf(
    record({
      worker: text,
      online: or(flag, false),
      hashrate: figure,
      lastShare: maybe(number),
      accepted: figure,
      rejected: figure,
    }),
  ),
  hashrate: figure,
  sinceLastRound: or(record({ estimate: maybe(number) }), {} as { estimate?: number }),
  owed: figure,
  paid: figure,
  payouts: listOf(record({ round: figure, at: maybe(number), amount: figure, txid: words })),
})
export type Miner = Read<typeof Miner>

async function ask<Value>(path: string, shape: Shape<Value>): Promise<Value> {
  const answer: ReaderAnswer = await readerAnswer(path, { first: true })
  const read = answer.ok ? readAs(shape, answer.body) : null
  if (read === null) throw refusalOf(answer, `The network said ${answer.status}.`)
  return read
}

export const readPool = (): Promise<Pool> => ask('/api/pool', Pool)
export const readMiner = (address: string): Promise<Miner> =>
  ask(`/api/pool/miner/${encodeURIComponent(address)}`, Miner)

const ADDRESS = 'crask.address'

/**
 * Returns the address where the user is paid. It is the same address each time, as long as a wallet on this device has
 * it. Returns "" if there is none and the wallet can't give a new one, for example because it is locked.
 */
export async function payoutAddress(): Promise<string> {
  const { wallet } = window.quenrix
  const stored = readStored(ADDRESS)
  if (stored) {
    const state = await wallet.state().catch(() => null)
    if (!state || addressSources(state).has(stored)) return stored
    writeStored(ADDRESS, null)
  }
  const address = await wallet.receiveAddress().then(
    (target) => target.address,
    () => '',
  )
  if (address) writeStored(ADDRESS, address)
  return address
}
