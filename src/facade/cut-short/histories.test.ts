// Some days of somebody with two phones. They pay the same people again and again, are cut short, look, wait, take the
// other phone, lose one, and bring an old wallet file to the next. In the end, everybody must have been paid as often
// as the app said, both phones must show what the ledger says, and all of it must be spendable. This is a search for
// what nobody thought of: start it by hand with `ROUNDS=200`. To repeat a history that failed, set its `SEED` and
// `ROUNDS=1`.
import '../../../test/killable-app.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { addressOf } from '#chain/keys/address.ts'
import { generateMnemonic } from '#chain/keys/bip39.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { pick } from '#common/json.ts'
import { hearing } from '#common/paying/hearing.ts'
import { mulberry32 } from '#common/seeded.ts'
import type { Network } from '../../../network/open.ts'
import { firstApp, killedAt, killedAtStep, lockedAt, PASSWORD, unansweredAtStep } from '../../../test/killable-app.ts'
import { MARKET } from '../wishes/market.testing.ts'
import { NETWORK } from '../wishes/network.testing.ts'
import { PEOPLE } from '../wishes/people.testing.ts'
import { purseOf } from '../wishes/purse.testing.ts'
import { TOKENS } from '../wishes/tokens.testing.ts'
import { type Kind, keyOf, settle, type Wish } from '../wishes/town.testing.ts'
import { twoPhones } from './phones.testing.ts'

const ROUNDS = Number(process.env.ROUNDS)
const SEED = Number(process.env.SEED) || 1
const MINUTE = 60_000
const HOUR = 60 * MINUTE
const STEPS_MAX = 30

// Founders are left out: paying them again may only send an earlier payment again, and the answer doesn't say so.
const KINDS: readonly Kind[] = [
  PEOPLE['pays an address'],
  PEOPLE['pays a person'],
  PEOPLE['pays a paymail'],
  PEOPLE['tips a person'],
  TOKENS['sends tokens'],
  MARKET['buys a file'],
  NETWORK.bets,
]

let network: Network
let waitedMs = 0
const realNow = Date.now

beforeAll(async () => {
  if (!ROUNDS) return
  Date.now = () => realNow() + waitedMs
  window.confirm = () => true
  ;({ network } = await firstApp())
}, 300_000)
afterAll(async () => {
  if (!ROUNDS) return
  Date.now = realNow
  await window.quenrix.vault.lock()
  await network.close()
})

/** What the user knows about a wish. */
interface Wished {
  wish: Wish
  /** How many payments for the wish the user knows of. */
  paid: number
  /**
   * When the user first paid without learning how it ended; null if they know how every payment ended. Until they know
   * it, asking again means the same payment.
   */
  openSince: number | null
}

type Work = () => Promise<unknown>

/** How a payment goes. Returns whether the app was ended. */
const ENDS: Record<string, (work: Work, nth: number) => Promise<boolean>> = {
  'goes well': async (work) => {
    await work()
    return false
  },
  'ends with the app': async (work, nth) => (await killedAtStep(nth, 'after', work)) !== null,
  'is taken as the app ends': (work) =>
    killedAt('arc/v1/tx', 'answered', work).then(
      () => true,
      () => false,
    ),
  'has an answer lost': async (work, nth) => {
    await unansweredAtStep(nth, 1, work)
    return false
  },
  'meets no network': async (work, nth) => {
    await unansweredAtStep(nth, 100_000, work)
    return false
  },
  'is locked': async (work, nth) => {
    if (await lockedAt(nth, work)) await window.quenrix.vault.unlock(PASSWORD)
    return false
  },
}

/** What the app does by itself while it is open. */
async function goOn(): Promise<void> {
  const [{ requireWallet }, { tellPayees }] = await Promise.all([
    import('../session.ts'),
    import('../services/tell-payees.ts'),
  ])
  const wallet = requireWallet()
  await wallet.checkOurPays()
  await tellPayees(wallet)
  await window.quenrix.wallet.refresh()
}

async function live(seed: number): Promise<void> {
  const random = mulberry32(seed)
  const oneOf = <One>(all: readonly One[]): One => all[Math.floor(random() * all.length)] as One
  const story: string[] = []
  const { main } = network
  const phones = twoPhones(network, generateMnemonic())
  await phones.begin()
  const { wallet } = window.quenrix
  const me = await wallet.identityAddress()
  const town = { network, me }
  settle(town)
  const { held } = purseOf(town)
  for (let coins = 0; coins < 4; coins++) main.pay(me.address, 1_000_000)
  main.mine()
  await goOn()

  const wishes: Wished[] = []
  const see = async (wished: Wished) => {
    await goOn()
    const came = await wished.wish.came()
    if (wished.openSince === null || came <= wished.paid) return
    wished.paid = came
    wished.openSince = null
  }

  async function pay(): Promise<void> {
    if (wishes.length === 0 || random() < 0.25)
      wishes.push({ wish: await oneOf(KINDS)(town, 10 * (seed - SEED) + wishes.length), paid: 0, openSince: null })
    const wished = oneOf(wishes)
    // After ten minutes, the app may take the next press for another payment. So users first look whether the earlier
    // payment went out.
    if (wished.openSince !== null && Date.now() - wished.openSince > 10 * MINUTE) await see(wished)
    // Payments that may have gone out. The user has not been told yet that they did.
    const { unsure = [], behindLock: told = [] } = await window.quenrix.wallet.state()
    const open = unsure.filter(({ txid }) => told.every((one) => one.txid !== txid)).map(({ txid }) => txid)
    // If an earlier purchase got no answer, the question after "Buy" says that it is sent again and only paid once.
    const { allPurchases } = await import('#people/market/buying/purchases.ts')
    const title = `Thing ${10 * (seed - SEED) + wishes.indexOf(wished)}`
    const isSentAgain = allPurchases().some((purchase) => purchase.title === title && !purchase.txid)
    // Users who know that the earlier purchase is paid don't count it twice.
    const isKnown = isSentAgain && wished.paid > 0 && wished.openSince === null
    let heard: unknown
    const began = Date.now()
    const isHeard = hearing()
    const hear = (answer: unknown) => {
      if (isHeard()) heard = answer
    }
    const end = oneOf(Object.keys(ENDS))
    const isEnded = await ENDS[end]?.(
      () => wished.wish.press().then((answer = 'done') => hear(answer), hear),
      1 + Math.floor(random() * STEPS_MAX),
    )
    const lost = isEnded && random() < 0.5 ? random() : null
    if (lost !== null) await phones.openWithout(lost)
    else if (isEnded) await phones.openAgain()
    const { behindLock = [] } = await window.quenrix.wallet.state()
    const said = heard instanceof Error ? heard.message : JSON.stringify(heard)?.slice(0, 400)
    const how = lost === null ? end : `${end}, and the last minute is lost`
    story.push(`payment ${wishes.indexOf(wished)} ${how}: ${said}`)

    const isFromBefore =
      pick(heard, 'before') !== undefined ||
      pick(heard, 'isFromBefore') === true ||
      /went out (?:a while ago|after all)/.test(`${said}`) ||
      // The press may have finished an open payment. If its answer was not seen, the home screen tells of that payment.
      (heard === undefined && behindLock.some(({ isOut, txid }) => isOut && open.includes(txid)))
    const isPaid =
      (heard !== undefined && !(heard instanceof Error)) ||
      /^It is paid/.test(`${said}`) ||
      // Only payments after `began` count: the one before may have ended in that very millisecond.
      behindLock.some(({ isOut, at }) => isOut && at > began)
    // The payee of the earlier payment may not have been told yet.
    if (isFromBefore) await wished.wish.later?.()
    // Don't count the earlier payment twice: users may have heard of it just as the app ended.
    if (isFromBefore || (isPaid && isKnown))
      wished.paid = Math.max(wished.paid, Math.min(wished.paid + 1, await wished.wish.came()))
    else if (isPaid) wished.paid++
    const isOpen =
      heard === undefined || ['outcome-unknown', 'locked', undefined].includes(pick(heard, 'code') as string)
    if (isFromBefore || isPaid) wished.openSince = null
    else if (isOpen) wished.openSince ??= began
  }

  /** Only the phone that began a payment can finish it. So while one is open, its user keeps that phone. */
  const changePhone = async (change: () => Promise<void>) => {
    if (wishes.some(({ openSince }) => openSince !== null)) return
    await change()
    await goOn()
  }

  const STEPS: Record<string, () => unknown> = {
    'the app starts anew': phones.openAgain,
    'the other phone': () => changePhone(phones.takeOther),
    'a wallet file is saved': phones.saveFile,
    'the phone is lost': () => changePhone(phones.replace),
    'ten minutes': () => {
      waitedMs += 11 * MINUTE
    },
    'a day': () => {
      waitedMs += 25 * HOUR
    },
    'a week': async () => {
      waitedMs += 8 * 24 * HOUR
      await goOn()
    },
    'a block': () => main.mine(),
    'money comes': () => main.pay(me.address, 50_000),
    'a boost': async () => {
      const [stuck] = await window.quenrix.wallet.stuck()
      // The boost may be refused if the chain has not been read yet.
      if (stuck) await window.quenrix.wallet.boost(stuck.txid).catch(() => {})
    },
  }

  try {
    await pay()
    for (let steps = 0; steps < 5; steps++) {
      const step = random() < 0.5 ? null : oneOf(Object.keys(STEPS))
      if (step) story.push(step)
      await (step ? STEPS[step]?.() : pay())
    }

    main.mine()
    await goOn()
    const shown: number[] = []
    for (let looks = 0; looks < 2; looks++) {
      // Wait for an hour. Until then, a phone may count change that the chain does not list yet.
      waitedMs += HOUR
      await phones.takeOther()
      await goOn()
      // Read once more, because the read before this may have begun before the payees were told.
      shown.push((await window.quenrix.wallet.refresh()).totalSatoshis)
    }
    const left = await held()
    expect(shown).toEqual([left, left])
    for (const { wish, paid, openSince } of wishes) {
      const came = await wish.came()
      expect(came).toBeGreaterThanOrEqual(paid)
      expect(came).toBeLessThanOrEqual(paid + (openSince === null ? 0 : 1))
    }
    await window.quenrix.wallet.send({ to: addressOf(publicKeyOf(keyOf('a purse'))), sweep: true })
    expect(await held()).toBe(0)
  } catch (error) {
    throw new Error(`SEED=${seed} ROUNDS=1: ${(error as Error).message}\n${story.join('\n')}`, { cause: error })
  }
}

test.skipIf(!ROUNDS).each(Array.from({ length: ROUNDS || 1 }, (_, at) => SEED + at))(
  'after history %i, everybody was paid as often as the app said, and no money is lost',
  live,
  300_000,
)
