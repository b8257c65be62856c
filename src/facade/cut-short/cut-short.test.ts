// The app ends at a random moment of a payment, or an answer is lost; then it is opened again, or the phone is gone and its user types
// the twelve words on an empty one. Whoever waits, and whoever presses again, pays once, or not at all. `ROUNDS=1000` tries longer;
// a round that fails comes back alone with its `SEED`.
import '../../../test/killable-app.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { toHex } from '#common/bytes.ts'
import { mulberry32 } from '#common/seeded.ts'
import { PHRASE } from '#engine/holdings.testing.ts'
import type { Network } from '../../../network/open.ts'
import {
  firstApp,
  killedAt,
  killedAtStep,
  newPhone,
  openApp,
  stepsOf,
  unansweredAtStep,
} from '../../../test/killable-app.ts'
import { KINDS, settle, type Town, type Wish } from './wishes.testing.ts'

const ROUNDS = Number(process.env.ROUNDS) || 30
const SEED = Number(process.env.SEED) || 1
const names = Object.keys(KINDS).filter((name) => name.includes(process.env.ONLY ?? ''))
/** Satoshis for the miners, and for what is inscribed on the way. */
const FEE = 2_000

let town: Town
let network: Network
/** How many steps each kind takes. */
const steps = new Map<string, number>()
/** The locks of every address that the wallet ever had. */
const own = new Set<string>()

const engine = async () => (await import('../session.ts')).requireWallet()

/** Of what pays an address, as hex. */
const LOCK_LENGTH = 50

/** What the ledger says that the wallet holds. */
async function held(): Promise<number> {
  for (const address of (await engine()).allAddresses()) own.add(toHex(network.main.lockOf(address)))
  const outputs = [...network.main.transactions()].flatMap((tx) => tx.outputs)
  const coins = outputs.filter((output) => !output.spentBy && output.satoshis > 1 && own.has(toHex(output.script)))
  return coins.reduce((sum, { satoshis }) => sum + satoshis, 0)
}

/** What it shows once the chain was read. */
async function shown(): Promise<number> {
  network.main.mine()
  return (await window.quenrix.wallet.refresh()).totalSatoshis
}

beforeAll(async () => {
  ;({ network } = await firstApp())
  await newPhone(network, PHRASE)
  const me = await window.quenrix.wallet.identityAddress()
  town = { network, me }
  settle(town)
  for (let coins = 0; coins < 10 + ROUNDS / 30; coins++) network.main.pay(me.address, 100_000_000)
  await shown()
  for (const [at, name] of names.entries()) {
    const wish = await KINDS[name]?.(town, 900_000 + at)
    await shown()
    if (wish) steps.set(name, await stepsOf(wish.press))
  }
}, 300_000)
afterAll(async () => {
  await window.quenrix.vault.lock()
  await network.close()
})

/** Money at one of its addresses, tokens, or the satoshi by which the wallet tells where its mail goes. */
function isOwn({ script }: { script: Uint8Array }): boolean {
  const lock = toHex(script)
  return own.has(lock.slice(-LOCK_LENGTH)) || lock.includes(town.me.pub)
}

/** What left the wallet for somebody else, by the ledger. */
function spentSince(from: number): number {
  const payments = [...network.main.transactions()].slice(from)
  const ours = payments.filter(({ spends }) => spends.some(isOwn))
  const others = ours.flatMap(({ outputs }) => outputs).filter((output) => !isOwn(output))
  return others.reduce((sum, { satoshis }) => sum + satoshis, 0)
}

/** What the app says of a payment that it made before; "Nobody said whether it went out" is none. */
const IS_PAID = /^(?!Nobody ).*(?:went out|had gone out|already|It is paid)/i

/** Milliseconds that users waited: no clock of a test goes back. */
let ahead = 0

/** Nobody told the user that it is paid, so they press until somebody does; as late as they are told to. */
async function pressAgain({ press }: Wish): Promise<string[]> {
  const said: string[] = []
  for (let presses = 0; presses < 4; presses++) {
    const why = await press().then(
      () => null,
      (error: Error) => error.message,
    )
    said.push(why ?? 'done')
    if (why === null || IS_PAID.test(why)) break
    // Nobody presses again at once when nobody could say what became of it.
    if (/^Nobody|in a few minutes/.test(why)) ahead += 900_000
  }
  return said
}

async function round(seed: number): Promise<string> {
  const random = mulberry32(seed)
  const oneOf = <One>(all: readonly One[]): One => all[Math.floor(random() * all.length)] as One
  // The first rounds take the worst moment of each kind: it is paid, nobody heard of it, and the phone is gone.
  const worst = names[seed - 1]
  const name = worst ?? oneOf(names)
  const wish = await KINDS[name]?.(town, seed)
  if (!wish) throw new Error(`Nobody ${name}.`)
  await wish.open?.()
  const before = await held()
  const from = [...network.main.transactions()].length

  const nth = 1 + Math.floor(random() * (steps.get(name) ?? 1))
  const end = oneOf(['before', 'after', 'unanswered'] as const)
  let heard = 'nothing'
  const work = () =>
    wish.press().then(
      () => {
        heard = 'done'
      },
      (error: Error) => {
        heard = error.message
      },
    )
  const isLost = worst !== undefined || random() < 0.5
  const isRead = random() < 0.5
  const next = oneOf(['waits', 'presses', 'looks'] as const)
  // Without any answer no copy of a note can be made, and a phone that is lost then takes it along.
  const more = isLost ? 0 : oneOf([0, 3, 1_000])
  let cut = 'as the miners took it'
  if (worst) await killedAt('arc/v1/tx', 'answered', work)
  else {
    const at = end === 'unanswered' ? await unansweredAtStep(nth, more, work) : await killedAtStep(nth, end, work)
    cut = `${end} step ${nth} (${at}), ${more} more`
  }
  await (isLost ? newPhone(network, PHRASE) : openApp(network))
  // Who typed their words sees first what they have.
  if (isRead || (isLost && next !== 'waits')) await shown()
  const { cutShort = [] } = await window.quenrix.wallet.state()
  const said: string[] = []

  await wish.open?.()
  if (next !== 'presses') await wish.later?.()
  // What stands in the History is not paid again by whoever looks there.
  const isSeen = (next === 'looks' || wish.open || (isLost && wish.isPlain)) && (await wish.came()) > 0
  if (next !== 'waits' && heard !== 'done' && !IS_PAID.test(heard) && !isSeen) said.push(...(await pressAgain(wish)))
  await wish.open?.()
  await wish.later?.()
  const showing = await shown()
  const after = await held()
  const paid = spentSince(from)
  const came = await wish.came()
  const story = [
    `SEED=${seed} ROUNDS=1: ${name}; ${cut}; heard: ${heard}`,
    isLost ? 'a new phone' : 'the same phone',
    `the chain was ${isRead ? '' : 'not '}read; told as open: ${cutShort.length}; the user ${next}: ${said.join(' | ')}`,
  ].join('; ')
  expect(showing, story).toBe(after)
  expect([paid, came], story).toEqual(paid === 0 && said.length === 0 ? [0, 0] : [wish.cost(), 1])
  expect(before - after - paid, story).toBeLessThanOrEqual(FEE)
  return `${name}, ${isLost ? 'lost' : 'closed'}: ${paid > 0 ? 'paid' : 'never begun'}`
}

test(`${ROUNDS} payments that are cut short are made once, or not at all`, async () => {
  const realNow = Date.now
  vi.spyOn(Date, 'now').mockImplementation(() => realNow() + ahead)
  const ends = new Map<string, number>()
  const failures: string[] = []
  for (let at = 0; at < ROUNDS; at++) {
    const seed = SEED + at
    try {
      const how = await round(seed)
      ends.set(how, (ends.get(how) ?? 0) + 1)
    } catch (error) {
      if (!process.env.GO_ON) throw error
      failures.push(`${(error as Error).message}`)
      console.info(failures.at(-1))
    }
  }
  if (process.env.ROUNDS) console.info(ends)
  expect(failures).toEqual([])
}, 36_000_000)
