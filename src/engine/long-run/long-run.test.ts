// Two people pay, trade and lose their connection at random. In the end, their wallets must hold what the ledger says.
// `SEED=7 STEPS=2000 npx vitest run src/engine/long-run` runs one seed for long; `RUNS=100` runs a hundred seeds.
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useRandom as drawFrom } from '#common/random.ts'
import type { Network } from '../../../network/open.ts'
import { chance } from '../holdings.testing.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { fund, inWallet, onLedger, openChain, paidTo, stranger } from '../payments/on-chain.testing.ts'
import { hearTakenBack, newPerson, type Person, rebuilt, restored } from './people.testing.ts'
import type { Run } from './run.testing.ts'
import { takeStep } from './steps.testing.ts'
import { makeTrouble } from './trouble.testing.ts'
import { falseLines, hiddenCoins, lostPieces, piecesInWallet, piecesOnLedger, timesPaid } from './truth.testing.ts'

const { SEED, RUNS = SEED ? '1' : '2', STEPS = '150' } = process.env
const isByHand = Boolean(SEED ?? process.env.RUNS)
const seeds = Array.from({ length: Number(RUNS) }, (_, i) => Number(SEED ?? 1) + i)
const TIME_LIMIT_MS = 60_000 + 500 * Number(STEPS)
const STEPS_IN_TROUBLE = 8
const HALF_AN_HOUR = 30 * 60_000

/** Shortens the pauses between retries. Time limits stay as long as they are. */
vi.mock('#common/clock.ts', async (original) => {
  const clock = await original<typeof import('#common/clock.ts')>()
  return { ...clock, pause: (ms: number, signal?: AbortSignal) => clock.pause(ms / 50, signal) }
})

let network: Network
let putRandomBack = () => {}
beforeEach(async () => {
  network = await openChain()
  vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true, now: Date.now() })
})
afterEach(() => {
  putRandomBack()
  vi.useRealTimers()
  return network.close()
})

test.each(seeds)(
  'whatever happens, the wallets end with what the ledger says: seed %i',
  async (seed) => {
    const run = await begin(seed)
    let endTrouble = () => {}
    for (let step = 0; step < Number(STEPS); step++) {
      if (step % STEPS_IN_TROUBLE === 0) {
        endTrouble()
        endTrouble = makeTrouble(network, run.next)
      }
      await takeStep(run)
    }
    endTrouble()
    // Only check this in runs by hand. If a read and a payment change the lists at the same time, the outcome depends
    // on the network's timing.
    if (isByHand) expect([...run.lost, ...run.spent]).toEqual([])
    network.main.mine()

    for (const person of run.people) {
      await settle(person)
      await expectPayment(person)
      expectTruth(person)
      expect(await falseLines(network, person.wallet)).toEqual([])
    }
    expect(falselyTold(run)).toEqual([])
    expect(lostPieces(network).filter((origin) => !run.melted.has(origin))).toEqual([])

    for (const person of run.people) {
      await expectSame(rebuilt(person), besidePocket(person.wallet))
      await expectSame(restored(person), person.wallet)
      person.wallet.close()
    }
  },
  TIME_LIMIT_MS,
)

/** Two people with money in each of their wallets. */
async function begin(seed: number): Promise<Run> {
  // Keys and ids get random numbers of their own. The network's timing decides how many they use, and that must not
  // change which steps follow.
  const nextByte = chance(seed + 1_000_000)
  putRandomBack = drawFrom((bytes) => {
    for (const place of bytes.keys()) bytes[place] = nextByte(256)
  })
  const people = [await newPerson(), await newPerson()] as const
  for (const { wallet } of people)
    for (const { id } of wallet.sources) network.main.pay((await wallet.receiveAddress(id)).address, 60_000)
  // Mine enough blocks for the steps that take some back.
  for (let blocks = 0; blocks < 3; blocks++) network.main.mine()
  for (const { wallet } of people) await wallet.refresh()
  return { network, next: chance(seed), people, payments: [], listings: [], melted: new Set(), lost: [], spent: [] }
}

/** Lets an hour pass after the troubles. Every half hour, the wallet checks its payments and reads the chain. */
async function settle(person: Person): Promise<void> {
  const { wallet } = person
  await wallet.settled()
  for (let looks = 0; looks < 2; looks++) {
    vi.setSystemTime(Date.now() + HALF_AN_HOUR)
    await wallet.checkOurPays(300)
    await wallet.refresh(undefined, undefined, { full: true })
  }
  await wallet.syncBooks()
  hearTakenBack(person)
}

/** Checks that the wallet can still pay, whatever has happened. */
async function expectPayment({ wallet }: Person): Promise<void> {
  await fund(network, wallet, 50_000)
  const to = await stranger()
  await wallet.send({ to, satoshis: 20_000 })
  expect(paidTo(network, to)).toBe(20_000)
}

function expectTruth(person: Person): void {
  const { wallet } = person
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
  expect(hiddenCoins(network, person)).toEqual([])
  expect(piecesInWallet(wallet)).toEqual(piecesOnLedger(network, wallet))
  const shown = besidePocket(wallet).utxos.reduce((sum, { satoshis }) => sum + satoshis, 0)
  expect(wallet.state().totalSatoshis).toBe(shown)
  expect(wallet.busyCoins.size).toBe(0)
}

type Holdings = Pick<MasterWallet, 'utxos' | 'ordinals'>

/** The coins and pieces that the screens show: all except the pocket's. */
function besidePocket(wallet: MasterWallet): Holdings {
  const apart = wallet.apartSourceIds()
  const isShown = ({ sourceId }: { sourceId: string }) => !apart.has(sourceId)
  return { utxos: wallet.utxos.filter(isShown), ordinals: wallet.ordinals.filter(isShown) }
}

async function expectSame(again: Promise<MasterWallet>, held: Holdings): Promise<void> {
  const wallet = await again
  expect(inWallet(wallet)).toEqual(inWallet(held))
  expect(piecesInWallet(wallet)).toEqual(piecesInWallet(held))
  wallet.close()
}

/** The payments whose payer was told something other than what the ledger says. */
const falselyTold = ({ payments }: Run): object[] =>
  payments.flatMap(({ payer, to, satoshis, told, txid = '' }) => {
    const times = timesPaid(network, to, satoshis, txid)
    const takenBack = payer?.takenBack.has(txid) === true
    const isTrue = told === 'unsure' ? times <= 1 : times === (told === 'sent' && !takenBack ? 1 : 0)
    return isTrue ? [] : { txid, satoshis, told, takenBack, times }
  })
