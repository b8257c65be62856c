// Payments that are cut short at a random moment: the app ends, answers are lost, or the wallet is locked. Then the
// user opens the wallet again, sometimes after a guest has opened theirs on the phone. Whether users wait or press
// again, they pay once, or not at all. In some rounds, another wallet of the same file comes to the front, and must
// have no part in the payment. `ROUNDS=250` tries more. For more than that, start the test several times: each new
// start of the app costs memory. To repeat a round that failed, set the variables that its message begins with.
import '../../../test/killable-app.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { hearing } from '#common/paying/hearing.ts'
import { mulberry32 } from '#common/seeded.ts'
import { PHRASE } from '#engine/holdings.testing.ts'
import type { Network } from '../../../network/open.ts'
import {
  firstApp,
  killedAt,
  killedAtStep,
  lockedAt,
  newPhone,
  openApp,
  PASSWORD,
  stepsOf,
  unansweredAtStep,
} from '../../../test/killable-app.ts'
import { KINDS } from '../wishes/kinds.testing.ts'
import { MARKET } from '../wishes/market.testing.ts'
import { purseOf } from '../wishes/purse.testing.ts'
import { settle, type Town, type Wish } from '../wishes/town.testing.ts'
import { pressBesideAnother } from './another.testing.ts'
import { letGuestIn } from './guest.testing.ts'
import { openWithOnly, storedBefore, watchStore } from './lost-minute.testing.ts'
import { MORE_KINDS } from './more-wishes.testing.ts'

const ROUNDS = Number(process.env.ROUNDS) || 30
const SEED = Number(process.env.SEED) || 1
/** If this is set, the browser dies in every round, and may lose what the app stored in the last minute. */
const BROWSER_DIES = Boolean(process.env.BROWSER_DIES)
const isAsked = (name: string) => name.includes(process.env.ONLY ?? '')
const names = Object.keys(KINDS).filter(isAsked)
const ALL_KINDS = { ...KINDS, ...MORE_KINDS }
const allNames = Object.keys(ALL_KINDS).filter(isAsked)
/**
 * The most satoshis that a payment may cost on top of its price, for the miners and for what is inscribed on the way.
 */
const FEE = 2_000

let town: Town
let network: Network
/** By kind of payment: how many steps it takes. Only contains the kinds that were counted so far. */
const steps = new Map<string, number>()
let purse: ReturnType<typeof purseOf>

/**
 * The user says yes to these questions. Each payment to founder #2 goes to a new address, and pieces cannot be checked
 * while their index gives no answer.
 */
const REASONS = /^Does #2 have a new address\?|This piece could not be checked/
/** All other questions that the app asked. */
const wrongQuestions: string[] = []

/** The balance that the app shows once it has read the chain. */
async function shown(): Promise<number> {
  network.main.mine()
  return (await window.quenrix.wallet.refresh()).totalSatoshis
}

beforeAll(async () => {
  window.confirm = (question = '') => {
    const hasReason = REASONS.test(question)
    if (!hasReason) wrongQuestions.push(question)
    return hasReason
  }
  ;({ network } = await firstApp())
  await newPhone(network, PHRASE)
  const me = await window.quenrix.wallet.identityAddress()
  town = { network, me }
  settle(town)
  purse = purseOf(town)
  for (let coins = 0; coins < 10 + ROUNDS / 4; coins++) network.main.pay(me.address, 100_000_000)
  await shown()
}, 300_000)
afterAll(async () => {
  await window.quenrix.vault.lock()
  await network.close()
})

/** What the app says of a payment that it made before. "Nobody said whether it went out" does not count. */
const IS_PAID = /^(?!Nobody ).*(?:went out|had gone out|already|It is paid)/i

const HOUR = 3_600_000
/** How far the test has moved the clock forward. This never shrinks, because a clock must not go back. */
let waitedMs = 0

/**
 * Presses until the user hears that it is paid, but at most four times. Users who are told to wait do so before they
 * press again.
 */
async function pressAgain({ press, cost }: Wish, buttons: Set<number>, moves: number): Promise<string[]> {
  const said: string[] = []
  for (let presses = 0; presses < 4; presses++) {
    // The price moves a little, as it does each minute: typed again, the same dollars are a different number of
    // satoshis.
    network.price.usd *= moves
    const why = await press().then(
      () => null,
      (error: Error) => error.message,
    )
    buttons.add(cost())
    said.push(why ?? 'done')
    if (why === null || IS_PAID.test(why)) break
    // If nobody could say what became of the payment, users wait before they press again.
    if (/^Nobody|in a few minutes/.test(why)) waitedMs += 900_000
  }
  return said
}

/** Whether the wallet, once it is opened again, tells its user of a payment that went out after `began`. */
async function isToldSince(began: number): Promise<boolean> {
  const { behindLock = [] } = await window.quenrix.wallet.state()
  return behindLock.some(({ isOut, at }) => isOut && at >= began)
}

const FIRST_PRICE = 25
/** The share of the later rounds in which another wallet comes to the front. */
const BESIDE_ANOTHER = 0.25

async function countSteps(name: string): Promise<number> {
  const known = steps.get(name)
  if (known) return known
  const wish = await ALL_KINDS[name]?.(town, 900_000 + allNames.indexOf(name))
  await shown()
  const count = wish ? await stepsOf(wish.press) : 0
  // Wait until the payment has brought what it is for: a swap pays out a moment later.
  await wish?.open?.()
  await wish?.later?.()
  // Forget BSV that was bought with another coin for this wish. Otherwise, it would pay for the next wish.
  localStorage.removeItem('quenrix.covers.v1')
  steps.set(name, count)
  return count
}

const GUEST = 'after the wallet of a guest'
const GUEST_STAYS_MS = 200

/** How a payment is cut short, and what comes after it. */
function planOf(name: string, { isWorst, isFirst }: { isWorst: boolean; isFirst: boolean }, random: () => number) {
  const oneOf = <One>(all: readonly One[]): One => all[Math.floor(random() * all.length)] as One
  const isLocked = !isFirst && !BROWSER_DIES && random() < 0.5
  const isLate = isLocked && random() < 0.5
  const end = oneOf(['before', 'after', 'unanswered', 'unanswered'] as const)
  const places = isLocked
    ? ['the same app', 'the same app', GUEST]
    : ['the same phone', ...(end === 'unanswered' ? ['the same app'] : [])]
  const phone = (isWorst && !isLocked) || BROWSER_DIES ? 'the same phone' : oneOf(places)
  return {
    end,
    phone,
    isLocked,
    isLate,
    isRead: random() < 0.5,
    // After a guest has used the phone, its owner looks at what was paid before pressing again.
    next: phone === GUEST ? 'looks' : isWorst ? 'presses' : oneOf(['waits', 'presses', 'looks']),
    // How many further requests get no answer. 0 if the wallet is locked instead. 0 for a mint, too, which would go on
    // asking for ten minutes.
    more: isLocked || name === 'mints' ? 0 : oneOf([0, 3, 1_000]),
    moves: oneOf([0.998, 1.002]),
    // A market that lost its books lists no orders.
    isForgotten: isWorst || random() < 0.3,
    // Orders in the market are also tried again 13 hours later: after 12 hours, the app no longer sends the same
    // payment again, and has to find out whether it went out.
    hours: !(name in MARKET) ? 0 : isWorst ? 13 : oneOf([0, 0, 13]),
    // The share of the last minute's changes that is lost because the browser died together with the app; null if none
    // is lost.
    lost: phone === 'the same phone' && (BROWSER_DIES || random() < 0.5) ? random() : null,
  }
}

/** A round in which another wallet comes to the front during the payment. That wallet must have no part in it. */
async function roundBesideAnother(seed: number, random: () => number): Promise<string> {
  // The app remembers for a day how a payment ended, in case its user left and presses the same again. Wait until that
  // day is over.
  waitedMs += 24 * HOUR
  const name = allNames[Math.floor(random() * allNames.length)] ?? ''
  const nth = Number(process.env.STEP) || 1 + Math.floor(random() * (await countSteps(name)))
  const wish = await ALL_KINDS[name]?.(town, seed)
  if (!wish) throw new Error(`Nobody ${name}.`)
  await shown()
  await wish.open?.()
  const before = await wish.came()
  const { heard, parts } = await pressBesideAnother(network, wish, nth)
  await shown()
  const story = `SEED=${seed} STEP=${nth} ROUNDS=1: ${name}; ${heard}`
  expect(parts, story).toEqual([])
  expect((await wish.came()) - before, story).toBe(1)
  // Some wishes make the house pay for everything that the user writes afterwards. Undo that.
  network.reader.free.delete(town.me.address)
  return `${name}, beside another wallet: paid`
}

async function round(seed: number): Promise<string> {
  const random = mulberry32(seed)
  network.price.usd = FIRST_PRICE
  // Let an hour pass. Otherwise, the app could take this round's payments for those of the round before.
  waitedMs += HOUR
  // The first rounds try the worst moment of each kind: the payment went out, nobody heard of it, and its user pays
  // again.
  const first = names[seed - 1]
  if (!first && (names.length === 0 || (!BROWSER_DIES && random() < BESIDE_ANOTHER)))
    return roundBesideAnother(seed, random)
  const name = first ?? names[Math.floor(random() * names.length)] ?? ''
  const isWorst = first !== undefined || random() < 0.2
  const share = random()
  const nth = Number(process.env.STEP) || 1 + Math.floor(share * (isWorst ? 1 : await countSteps(name)))
  const wish = await KINDS[name]?.(town, seed)
  if (!wish) throw new Error(`Nobody ${name}.`)
  const plan = planOf(name, { isWorst, isFirst: first !== undefined }, random)
  const { end, phone, isLocked, isLate, isRead, next, more, moves, isForgotten, hours, lost } = plan
  watchStore()
  await wish.open?.()
  const before = await purse.held()
  const from = [...network.main.transactions()].length

  let heard = 'nothing'
  let ended = Promise.resolve()
  const work = () => {
    const isHeard = hearing()
    const hear = (said: string) => {
      if (isHeard()) heard = said
    }
    ended = wish.press().then(
      () => hear('done'),
      (error: Error) => hear(error.message),
    )
    return ended
  }
  const began = Date.now()
  let answerLate = () => {}
  const late = new Promise<void>((resolve) => {
    answerLate = resolve
  })
  if (!isLate) answerLate()
  let cut = 'as the miners took it'
  if (isLocked) {
    const at = await lockedAt(isWorst && !wish.paid ? 'arc/v1/tx' : nth, work, late)
    cut = `locked at step ${nth} (${at})${isLate ? ', which was answered late' : ''}`
  } else if (isWorst) await killedAt(wish.handOver ?? 'arc/v1/tx', 'answered', work)
  else {
    const at = end === 'unanswered' ? await unansweredAtStep(nth, more, work) : await killedAtStep(nth, end, work)
    cut = `${end} step ${nth} (${at}), ${more} more`
  }
  const written = lost === null ? null : storedBefore(lost)
  const buttons = new Set([wish.cost()])
  let lostByGuest = 0
  const { quotes } = network.apps.market
  const books = [...quotes]
  if (isForgotten) quotes.clear()
  waitedMs += hours * HOUR
  if (phone === GUEST)
    lostByGuest = await letGuestIn(network, () => {
      answerLate()
      return Promise.race([ended, new Promise((done) => setTimeout(done, GUEST_STAYS_MS))])
    })
  else if (isLocked) await window.quenrix.vault.unlock(PASSWORD)
  else if (written) await openWithOnly(network, written)
  else if (phone === 'the same phone') await openApp(network)
  answerLate()
  // Users who press again may do so before the first press has ended.
  if (phone === 'the same app' && next !== 'presses') await ended
  // Users who had to type their recovery phrase look at their balance first.
  if (isRead || phone === GUEST) await shown()
  const { cutShort = [] } = await window.quenrix.wallet.state()
  const said: string[] = []

  await wish.open?.()
  if (next !== 'presses') await wish.later?.()
  // Users who look at the Activity do not pay again for what it shows.
  const isSeen =
    (isLocked && (await isToldSince(began))) || ((next === 'looks' || wish.open) && (await wish.came()) > 0)
  if (next !== 'waits' && heard !== 'done' && !IS_PAID.test(heard) && !isSeen)
    said.push(...(await pressAgain(wish, buttons, moves)))
  if (phone === 'the same app') await ended
  // Give the market its books back.
  for (const [nonce, quote] of books) quotes.set(nonce, quote)
  await wish.open?.()
  await wish.later?.()
  const showing = await shown()
  const after = await purse.held()
  for (const cost of wish.costs ?? [wish.cost()]) buttons.add(cost)
  const paid = wish.paid?.() ?? (await purse.spentSince(from))
  const came = await wish.came()
  const story = [
    `SEED=${seed} STEP=${nth} ROUNDS=1${BROWSER_DIES ? ' BROWSER_DIES=1' : ''}: ${name}; ${cut}; heard: ${heard}`,
    `${phone}${written ? ' without its last minute' : ''}, ${hours} hours later${isForgotten ? ', orders forgotten' : ''}, the price times ${moves}`,
    `the chain was ${isRead ? '' : 'not '}read; told as open: ${cutShort.length}; the user ${next}: ${said.join(' | ')}`,
  ].join('; ')
  expect(wrongQuestions.splice(0).join(), story).toBe('')
  expect(lostByGuest, `${story}; the guest paid`).toBe(0)
  expect(showing, story).toBe(after)
  const isPaid = paid > 0 || said.length > 0
  expect(came, story).toBe(isPaid ? 1 : 0)
  if (isPaid) expect([...buttons], story).toContain(paid)
  expect(before - after - paid, story).toBeLessThanOrEqual(FEE)
  return `${name}, ${phone}${written ? ' without its last minute' : ''}: ${paid > 0 ? 'paid' : 'never begun'}`
}

test(`${ROUNDS} payments that are cut short are made once, or not at all`, async () => {
  const realNow = Date.now
  vi.spyOn(Date, 'now').mockImplementation(() => realNow() + waitedMs)
  const ends = new Map<string, number>()
  const failures: string[] = []
  for (let at = 0; at < ROUNDS; at++) {
    const seed = SEED + at
    try {
      const how = await round(seed)
      ends.set(how, (ends.get(how) ?? 0) + 1)
    } catch (error) {
      const { message } = error as Error
      failures.push(message.startsWith('SEED=') ? message : `SEED=${seed} ROUNDS=1: ${message}`)
      if (!process.env.GO_ON) break
      console.info(failures.at(-1))
    }
  }
  if (process.env.ROUNDS) console.info(ends)
  expect(failures).toEqual([])
}, 36_000_000)
