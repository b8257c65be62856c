/*
 * Runs a wallet through 80 random steps while the indexer's service misbehaves on and off, then
 * checks that the wallet ends with what the ledger holds. The steps create assets, send them, mine
 * blocks, refresh, switch faults and move the clock. `onChain` and `shown` bring the ledger and
 * the wallet's state into the same sorted shape, so that the two can be compared directly. The
 * comparison comes only after the faults are cleared and time has passed, because the lists may
 * lag behind until then.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { sendTokenFor } from '#chain/tokens/pay-tokens.ts'
import { inscribe, makeSigil, makeToken } from '../../../../network/assets.ts'
import type { Network } from '../../../../network/open.ts'
import type { Faults } from '../../../../network/service.ts'
import { carried } from '../../../../network/services/ordinals/carried.ts'
import { originOf } from '../../../../network/services/ordinals/origins.ts'
import { outpointOf, unspentAt } from '../../../../network/services/ordinals/rows.ts'
import { tokenHeldIn } from '../../../../network/services/ordinals/tokens.ts'
import { chance } from '../../holdings.testing.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { inWallet, onLedger, openChain, stranger, twinOf, walletWith } from '../../payments/on-chain.testing.ts'

const MINUTE = 60_000
const HOUR = 60 * MINUTE

/**
 * All seeds share this network and the faked clock, but each makes its own wallet, and the
 * comparison covers only that wallet's addresses.
 */
let network: Network
beforeAll(async () => {
  network = await openChain()
  // Only `Date` is faked. Real timers keep running, so waits inside the wallet and the network
  // still end by themselves.
  vi.useFakeTimers({ toFake: ['Date'] })
})
afterAll(() => {
  vi.useRealTimers()
  return network.close()
})

/** What the ledger itself says of the wallet's assets. */
function onChain(wallet: MasterWallet): object {
  const sight = { ledger: network.main, until: Number.POSITIVE_INFINITY }
  const outputs = wallet.allAddresses().flatMap((address) => unspentAt(address, sight))
  const tokens = new Map<string, bigint>()
  for (const output of outputs) {
    const token = tokenHeldIn(output)
    if (token) tokens.set(token.id, (tokens.get(token.id) ?? 0n) + token.amt)
  }
  return {
    pieces: outputs
      .filter((output) => originOf(output) && !carried(output).token)
      .map(outpointOf)
      .sort(),
    sigils: outputs
      .filter((output) => carried(output).sigil)
      .map(outpointOf)
      .sort(),
    tokens: [...tokens].map(([id, amount]) => `${id} ${amount}`).sort(),
  }
}

/**
 * The wallet may have a row for the same token at several addresses, so the amounts are summed by
 * id: rows of 60 and 40 become one entry of 100, as in `onChain`.
 */
function shown(wallet: MasterWallet): object {
  const { ordinals, sigils, tokens } = wallet.state()
  const sums = new Map<string, bigint>()
  for (const { id, amount } of tokens) sums.set(id, (sums.get(id) ?? 0n) + BigInt(amount))
  return {
    pieces: ordinals.map(({ outpoint }) => outpoint).sort(),
    sigils: sigils.map(({ outpoint }) => outpoint).sort(),
    tokens: [...sums].map(([id, amount]) => `${id} ${amount}`).sort(),
  }
}

const TROUBLE: Faults[] = [
  { lag: 5 * MINUTE },
  { drop: true, times: 5 },
  { loseAnswer: true, times: 5 },
  { refuse: { status: 503 }, times: 10 },
  { refuse: { status: 500 }, only: '/bsv20/' },
]

/**
 * Set `SEED` to repeat a single run.
 */
const seeds = process.env.SEED ? [Number(process.env.SEED)] : [1, 161, 1104]

test.each(seeds)('whatever the indexer does, the wallet ends with what the ledger holds: seed %i', async (seed) => {
  // Every choice in the steps draws from this one generator, so an added or removed draw changes
  // all later choices of a seed.
  const next = chance(seed)
  // Gives undefined for an empty list, so callers skip the step or fall back.
  const one = <Item>(list: readonly Item[]): Item | undefined => list[next(list.length)]
  const wallet = await walletWith(network, 200_000, 100_000, 50_000)
  const own = () => one(wallet.allAddresses()) ?? ''
  const someone = async () => (next(2) ? own() : stranger())
  const done: string[] = []
  /** The wallet may refuse the work: the piece may be gone, or the indexer away. */
  const attempt = (what: string, work: Promise<unknown>) =>
    work.then(
      () => void done.push(what),
      () => {},
    )
  const sendPiece = async (from: MasterWallet) => {
    const piece = one([...from.ordinals, ...from.sigils])
    if (piece) await attempt('piece', from.sendAsset(piece.outpoint, await someone()))
  }
  const steps = [
    async () => void inscribe(network.main, own()),
    async () => void makeSigil(network.main, own(), { metadata: { name: 'One', collection: 'One' } }),
    async () => void makeToken(network.main, wallet.identityAddressOf(wallet.sources[0]?.id ?? '') ?? '', { amt: 100 }),
    () => sendPiece(wallet),
    async () => {
      // The twin sends the piece, so `wallet` has to find out from its own reads that it is gone.
      // The refresh comes first because `sendPiece` picks from the twin's lists.
      const twin = twinOf(wallet)
      await twin.refresh()
      await sendPiece(twin)
    },
    async () => {
      const id = one(wallet.tokens)?.id
      if (id) await attempt('token', sendTokenFor(wallet, { id, amt: `${1 + next(20)}`, to: await someone() }))
    },
    async () => void network.main.mine(),
    () => wallet.refresh(undefined, undefined, { background: next(2) === 0 }),
    () => wallet.refresh(undefined, undefined, { full: true, coins: 'moved' }),
    async () => network.fault('ordinals', one(TROUBLE) ?? null),
    async () => network.fault('ordinals', null),
    async () => void vi.setSystemTime(Date.now() + MINUTE * next(20)),
  ]
  for (let n = 0; n < 80; n++) await one(steps)?.()
  await wallet.settled()

  network.fault('ordinals', null)
  network.main.mine()
  // Only payments that went through are in `done`. A run in which nearly all were refused would
  // prove little.
  expect(done.length).toBeGreaterThan(3)
  // The plain refresh comes first, so it has to reach the right result without help from the full
  // one.
  for (const options of [{}, { full: true }]) {
    vi.setSystemTime(Date.now() + 7 * HOUR)
    await wallet.refresh(undefined, undefined, options)
    expect(shown(wallet)).toEqual(onChain(wallet))
    expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
  }
})
