// Buys chips for real money, with the real wallet on the local network. Wherever a purchase is cut off, the pot and the
// chips add up.
import '../../../../test/killable-app.ts'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { toHex } from '#common/bytes.ts'
import { hosts } from '#common/hosts.ts'
import type { Quenrix } from '#common/types/facade.ts'
import type { Network } from '../../../../network/open.ts'
import { POT_SEATS } from '../../../../network/services/reader/apps/casino.ts'
import { fillDevice } from '../../../../test/full-device.ts'
import {
  firstApp,
  killedAt,
  killedAtStep,
  lockedAt,
  newPhone,
  openApp,
  PASSWORD,
} from '../../../../test/killable-app.ts'
import { CHIP_UNITS_PER_DOLLAR } from '../rules/money.ts'
import { chipSats, potScript } from './pot.ts'

let network: Network
let app: Quenrix
/**
 * The address that buys and is checked by `books`. The test that switches identities points it at
 * the new one.
 */
let who = ''

/** The casino's modules as the app has loaded them since its last start. */
const modules = () => Promise.all([import('./buying.ts'), import('../chips/chips.ts'), import('../chips/purchases.ts')])

beforeAll(async () => {
  ;({ network } = await firstApp())
}, 60_000)
beforeEach(async () => {
  app = await newPhone(network)
  who = (await app.wallet.identityAddress()).address
  for (let coins = 0; coins < 6; coins++) network.main.pay(who, 100_000)
  await readChain()
  // The network is shared by all tests, so the pot still holds what earlier tests paid. Each test
  // counts from this value.
  inPotBefore = inPot()
})
// Lies and faults belong to the shared network, so they would otherwise carry over into the next
// test.
afterEach(() => {
  network.apps.casino.lie = null
  for (const name of ['arc', 'reader', 'fallback-reader']) network.fault(name, null)
})
afterAll(async () => {
  await app.vault.lock()
  await network.close()
})

async function readChain(): Promise<void> {
  network.main.mine()
  await app.wallet.refresh()
}

let inPotBefore = 0
/**
 * Adds up every output that was ever locked with the pot's script, whether or not it has been
 * spent since.
 */
function inPot(): number {
  const lock = potScript(hosts.potSeatKeys)
  const outputs = [...network.main.transactions()].flatMap(({ outputs }) => outputs)
  return outputs.filter(({ script }) => toHex(script) === lock).reduce((sum, { satoshis }) => sum + satoshis, 0)
}

async function buy(dollars: number): Promise<void> {
  const [{ buyFromPot, tellPotPaid }] = await modules()
  await buyFromPot({ who, dollars })
  await tellPotPaid()
}

/** Settles open payments and reports them, as the bank does when the player steps up to a counter. */
async function visit(): Promise<void> {
  const [{ settleOpen, tellPotPaid }] = await modules()
  await settleOpen(who)
  await tellPotPaid()
}

/** Three amounts in dollars: paid into the pot, held in chips, and counted as bought. */
async function books(): Promise<number[]> {
  const [, { chipsOf, boughtOf }] = await modules()
  // One purchase of 100 dollars adds 10,000 satoshis to the pot and 1000 chip units to the player,
  // which gives 100, 100 and 100. Three equal numbers mean that nothing was lost or given twice.
  return [(inPot() - inPotBefore) / chipSats(1), chipsOf(who) / CHIP_UNITS_PER_DOLLAR, boughtOf(who)]
}

test.each(['before', 'after'] as const)(
  'if the app is killed %s any step of a purchase, the player still gets exactly the chips they paid for',
  async (when) => {
    // What the finished rounds have bought so far. Each round must add exactly 100.
    let dollars = 0
    const cuts = new Set<string>()
    for (let nth = 1; ; nth++) {
      // Each round cuts one step later. Null means that the purchase ended before the nth step, so
      // every step has had its turn.
      const cut = await killedAtStep(nth, when, () => buy(100))
      if (cut === null) break
      app = await openApp(network)
      await readChain()
      await visit()
      const [paid = 0] = await books()
      // The name of the step stands on both sides, so that a failure shows where the app was cut
      // off.
      expect([cut, ...(await books())]).toEqual([cut, paid, paid, paid])
      cuts.add(`${new URL(cut, 'http://device').pathname} ${paid > dollars ? 'paid' : 'not paid'}`)
      // If the purchase was cut off before it was paid, the player presses again.
      if (paid === dollars) await buy(100)
      // With 200 dollars from earlier rounds, a cut before the payment leaves 200 and the new
      // press makes it 300. A cut after the payment already gives 300, without a press. Both
      // rounds must end at the same sum.
      dollars += 100
      expect([cut, ...(await books())]).toEqual([cut, dollars, dollars, dollars])
      // The number of rounds depends on the number of steps, so each round brings its own money:
      // more than the 10,000 satoshis that its chips cost.
      network.main.pay(who, 20_000)
      await readChain()
    }
    // Some cuts came before the payment, and some after it.
    expect(new Set([...cuts].map((cut) => cut.endsWith('not paid')))).toEqual(new Set([true, false]))
    await visit()
    // A lower bound, because the last purchase, which nothing cut off, is reported too but not
    // counted in `dollars`.
    expect(network.apps.casino.told.size).toBeGreaterThanOrEqual(dollars / 100)
  },
  120_000,
)

/** Hides whether payments went out, until the returned function is called. */
async function silence(): Promise<() => void> {
  const [{ loseAnswers }, { requireWallet }] = await Promise.all([
    import('#facade/app-wallet/app-wallet.testing.ts'),
    import('#facade/session.ts'),
  ])
  return loseAnswers(network, requireWallet())
}

test('when the answer to a payment is lost, the next press brings its chips and pays nothing', async () => {
  const end = await silence()
  await expect(buy(100)).rejects.toThrow('your chips arrive automatically')
  end()
  // The money is in the pot, but no chips are given while the wallet can't tell whether the
  // payment went out.
  expect(await books()).toEqual([100, 0, 0])
  // Pressing again pays nothing and brings the chips.
  await buy(100)
  expect(await books()).toEqual([100, 100, 100])
  await buy(100)
  expect(await books()).toEqual([200, 200, 200])
})

test('nothing is paid for chips if the device has no room to note the purchase', async () => {
  const makeRoom = fillDevice()
  // Room is made even when the purchase fails as expected, so that the storage works again for the
  // checks below.
  await expect(buy(100).finally(makeRoom)).rejects.toThrow('no room left')
  expect(await books()).toEqual([0, 0, 0])
})

test('when the wallet locks during a purchase, the next press reports that purchase, and only the one after it buys more', async () => {
  const [{ buyFromPot }] = await modules()
  const press = () => buyFromPot({ who, dollars: 100 })
  await lockedAt('arc/v1/tx', press)
  await app.vault.unlock(PASSWORD)
  await visit()
  expect(await books()).toEqual([100, 100, 100])
  // The visit has already brought the chips, but the player may be pressing because they haven't
  // noticed. The first press is therefore answered with the old purchase, and only the second one
  // pays.
  expect(await press()).toMatchObject({ isFromBefore: true })
  expect(await books()).toEqual([100, 100, 100])
  expect(await press()).toMatchObject({ isFromBefore: false })
  expect(await books()).toEqual([200, 200, 200])
})

/**
 * The constructor starts looking for open purchases by itself, so no call to `open` is needed.
 * Aborting the controller ends that search and removes the bank's wallet listener.
 */
async function openBank({ signal: closed }: AbortController) {
  const { Bank } = await import('./bank.ts')
  return new Bank({ identity: who, closed, tell: () => {}, sound: () => {}, copy: () => {} })
}

test('when chips that were already paid for arrive, the player is no longer asked to pay for them', async () => {
  const end = await silence()
  await expect(buy(100)).rejects.toThrow('your chips arrive automatically')
  end()
  const closing = new AbortController()
  const bank = await openBank(closing)
  // An open purchase makes `choose` accept the amount whatever the wallet holds. When the search
  // finds a payment of the same 100 dollars, it clears `pending`.
  bank.choose(100)
  await vi.waitUntil(() => bank.pending === null)
  closing.abort()
  expect(await books()).toEqual([100, 100, 100])
})

test('the chips of an open purchase go to the identity that paid for them, though the wallet has switched to another', async () => {
  const [, { chipsOf }, { openPurchases }] = await modules()
  const end = await silence()
  await expect(buy(100)).rejects.toThrow('your chips arrive automatically')
  end()
  const other = who
  expect(openPurchases(other)).toHaveLength(1)
  // The last balance in the list is taken to be the identity that was just created.
  const [{ sourceId = '' } = {}] = (await app.wallet.createNative('Another')).state.balances.slice(-1)
  await app.wallet.setIdentity(sourceId)
  who = (await app.wallet.identityAddress()).address
  network.main.pay(who, 100_000)
  await readChain()
  await buy(100)
  // Each identity has 1000 units, worth 100 dollars, and the pot has received two payments of
  // 10,000 satoshis. The second purchase must not count as the answer to the first.
  expect([chipsOf(other), chipsOf(who), inPot() - inPotBefore]).toEqual([1000, 1000, 20_000])
})

test('chips that arrive while the player presses for them again are not paid for twice', async () => {
  await killedAt('arc/v1/tx', 'answered', () => buy(100))
  app = await openApp(network)
  // Holds the press at its question about the pot, so that `visit` can settle the old payment in
  // the meantime.
  network.fault('reader', { delay: 1_000, only: '/casino/pot' })
  // The casino is just opening, so it looks for the payment, too.
  const pressed = buy(100)
  await visit()
  await pressed
  expect(await books()).toEqual([100, 100, 100])
})

test('chips that arrive while the network is asked whether they are free are not paid for twice', async () => {
  await killedAt('arc/v1/tx', 'answered', () => buy(100))
  app = await openApp(network)
  // `pay` notes which purchases lack chips before it asks whether chips are free. The delay lets
  // the bank's own search settle the old payment in between, and the earlier note is what tells
  // `buyFromPot` that this press is already answered.
  network.fault('reader', { delay: 1_000, only: '/sponsor/free' })
  const closing = new AbortController()
  // The new bank starts looking for the payment at once.
  const bank = await openBank(closing)
  await bank.buy(100)
  expect(bank.note).toContain('nothing was paid now')
  expect(await books()).toEqual([100, 100, 100])
  // The old payment answers one press only, so this one pays again.
  await bank.buy(100)
  closing.abort()
  expect(await books()).toEqual([200, 200, 200])
})

test('chips that arrive before the answer to their payment are not given twice', async () => {
  const { payScripts } = app.wallet
  const [{ settleOpen }] = await modules()
  // Settles the purchase after the payment has gone out, but before `buyFromPot` gets its answer.
  // Both then try to credit the same chips.
  app.wallet.payScripts = async (...args) => {
    const answer = await payScripts(...args)
    expect(await settleOpen(who)).toHaveLength(1)
    return answer
  }
  await buy(100)
  expect(await books()).toEqual([100, 100, 100])
})

// Each case falsifies one field and leaves the other as it was, so the keys and the lock are both
// shown to be checked. Reversing the keys is enough, because their order is part of the script.
test.each<[string, (status: Record<string, unknown>) => object]>([
  ['the keys in the other order', (status) => ({ ...status, keys: [...hosts.potSeatKeys].reverse() })],
  ['another lock', (status) => ({ ...status, potScript: potScript([...hosts.potSeatKeys].reverse()) })],
])('nothing is paid when the network shows %s for the pot', async (_, lie) => {
  network.apps.casino.lie = lie
  await expect(buy(100)).rejects.toThrow('so nothing was paid')
  expect(await books()).toEqual([0, 0, 0])
})

test('nothing is paid when the user has switched to another wallet', async () => {
  const [{ buyFromPot }] = await modules()
  await expect(buyFromPot({ who: POT_SEATS[0].address, dollars: 100 })).rejects.toThrow(
    'You switched to another wallet',
  )
  expect(await books()).toEqual([0, 0, 0])
})

// The last value is the number of payments still to be reported. A 429, or a 404 with a web page,
// may pass, so the report is kept; a 400 with the network's own error is final.
test.each([
  ['too many questions', { refuse: { status: 429, text: '{"error":"Later."}' } }, 1],
  ['a page of some gateway', { refuse: { status: 404, text: '<h1>Not found</h1>' } }, 1],
  ['a refusal of its own', { refuse: { status: 400, text: '{"error":"That pays nothing into the pot."}' } }, 0],
] as const)('a payment is reported again unless the network refused it for good: %s', async (_, fault, left) => {
  // Both readers fail alike, or the fallback could accept the report. Only the report is affected,
  // so the purchase itself succeeds.
  for (const name of ['reader', 'fallback-reader']) network.fault(name, { ...fault, only: 'pot/paid' })
  await buy(100)
  const [, , { untoldPayments }] = await modules()
  expect(untoldPayments()).toHaveLength(left)
  for (const name of ['reader', 'fallback-reader']) network.fault(name, null)
  await visit()
  expect(untoldPayments()).toEqual([])
})
