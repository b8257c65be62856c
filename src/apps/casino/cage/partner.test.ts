// Buys chips with another coin: the player pays the partner, who sends BSV to the player's wallet, which buys the
// chips.
import '../../../../test/killable-app.ts'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { toHex } from '#common/bytes.ts'
import type { Network } from '../../../../network/open.ts'
import { firstApp, killedAt, newPhone, openApp } from '../../../../test/killable-app.ts'
import type { Bank } from './bank.ts'
import { isPayFromAddress } from './orders.ts'
import { potScript } from './pot.ts'
import { placesText } from './price.ts'

/**
 * Serves as the address that refunds would go to. It has the form that isPayFromAddress wants for
 * SOL, without which start would refuse the order.
 */
const SOL_ADDRESS = 'So11111111111111111111111111111111111111112'
let network: Network
let who = ''
/**
 * Stands for the casino being open. Aborting it stops the partner from following its order, as
 * closing the casino does.
 */
let closing = new AbortController()
let told: string[] = []

beforeAll(async () => {
  ;({ network } = await firstApp())
  // With this delay, the casino reads the order while it is still looking up a payment that was cut off.
  network.fault('reader', { delay: 300, only: 'rawtx' })
}, 60_000)
beforeEach(async () => {
  const app = await newPhone(network)
  who = (await app.wallet.identityAddress()).address
  told = []
})
// The last visit may still be asking about its order every few seconds, so it is stopped before
// the network closes.
afterAll(async () => {
  closing.abort()
  await window.quenrix.vault.lock()
  await network.close()
})

/** Opens the casino again, and steps up to a counter. */
async function visit(): Promise<Bank> {
  const { Bank } = await import('./bank.ts')
  closing.abort()
  closing = new AbortController()
  const tell = (text: string) => void told.push(text)
  const copy = () => void told.push('copied')
  const bank = new Bank({ identity: who, closed: closing.signal, tell, sound: () => {}, copy })
  bank.open()
  // Without a price for $100, start would fail with "One moment: asking Zorta", so a visit counts
  // as ready only when the quote is there.
  await vi.waitUntil(() => bank.isFree !== null && bank.partner.price(100))
  return bank
}

/**
 * Pays in SOL, because a new Partner starts with that coin. Returns the address the player has to
 * send it to.
 */
async function order(bank: Bank): Promise<string> {
  expect(await bank.partner.start(100, SOL_ADDRESS)).toBe(true)
  return bank.partner.order?.payTo ?? ''
}

/**
 * chipsOf counts ten to the dollar: after an order for $100 it gives 1,000, and this gives 100.
 */
const chips = async () => (await import('../chips/chips.ts')).chipsOf(who) / 10
/**
 * Counts outputs, not transactions, so two payments to the pot within one transaction would show
 * as two. The network is shared by the tests, so they compare with a count taken beforehand.
 */
const potPayments = () => {
  const lock = potScript()
  return [...network.main.transactions()].flatMap((tx) => tx.outputs).filter(({ script }) => toHex(script) === lock)
    .length
}

/**
 * Each row holds a title, the part of a URL at which the app is killed, and whether that happens
 * on the request or on its answer. Null means no kill, and then the last value goes unused.
 */
const CUTS = [
  ['while the casino is closed', null, 'asking'],
  ['and the app is killed before the wallet pays', 'arc/v1/tx', 'asking'],
  ['and the app is killed when it has paid', 'arc/v1/tx', 'answered'],
  ['and the app is killed before the network hears of it', 'pot/paid', 'asking'],
] as const
test.each(CUTS)('an order is paid %s: its chips are bought once', async (_, cut, when) => {
  const before = potPayments()
  // With this money, the wallet would be able to pay twice.
  network.main.pay(who, 50_000)
  const payTo = await order(await visit())
  // Nobody follows the order when the payment comes in, so the purchase is left to the visit
  // inside finish.
  closing.abort()
  network.chains.coins.sol.pay(payTo, 10_000_000n)
  // No press is needed: open finds the stored order and follows it. The note is the same whether
  // this visit buys the chips or finds them credited already, so the check holds for each cut.
  const finish = async () => {
    const { partner } = await visit()
    await vi.waitUntil(() => partner.order?.done)
    expect(partner.order?.note).toBe('$100 in chips')
    await new Promise((done) => setTimeout(done, 50))
  }
  if (cut) {
    await killedAt(cut, when, finish)
    await openApp(network)
  }
  // Without a cut, the order is still open and finish runs here for the first time. After a kill,
  // it runs again only if the order was left open.
  if ((await import('./orders.ts')).openOrderOf(who)) await finish()
  expect([await chips(), potPayments() - before]).toEqual([100, 1])
  // No order is left to finish.
  expect((await visit()).partner.order).toBe(null)
})

test('when the chips of an order could not be bought, the next visit buys them only when the player presses', async () => {
  const before = potPayments()
  network.chains.coins.sol.pay(await order(await visit()), 10_000_000n)
  // An empty list of keys makes keysOk false in the pot's status. The purchase then fails after
  // Zorta has paid, and the order is marked as tried.
  network.apps.casino.lie = (status) => ({ ...status, keys: [] })
  const { partner } = await visit()
  await vi.waitUntil(() => partner.note?.includes('not bought yet'))
  network.apps.casino.lie = null

  const { useRequest: answerRequests } = await import('#common/request.ts')
  const asked: string[] = []
  answerRequests((url, init) => {
    asked.push(url)
    return fetch(url, init)
  })
  const next = (await visit()).partner
  // Waits for the request that asks for the status of this order. The pause after it gives an
  // automatic purchase time to begin, so that finding none means something.
  await vi.waitUntil(() => asked.some((url) => url.endsWith(`/pay/${next.order?.id}`)))
  await new Promise((done) => setTimeout(done, 300))
  // Buying begins by reading the partner's payment. Nobody read it, so nothing was about to be bought.
  expect(asked.filter((url) => url.includes('rawtx'))).toEqual([])
  // A press goes straight to finish, which does not look at isTried. Only hear holds back an order
  // that was tried before.
  expect(await next.buy()).toBe(true)
  expect([next.order?.done, await chips(), potPayments() - before]).toEqual([true, 100, 1])
})

/** Changes what the partner answers. */
async function lying(change: (answer: Record<string, unknown>) => object): Promise<void> {
  const { useRequest: answerRequests } = await import('#common/request.ts')
  // Only the answers to creating an order and to asking for its status are changed. Quotes and the
  // list of coins stay true, so a visit still becomes ready.
  answerRequests(async (url, init) => {
    const answer = await fetch(url, init)
    return /\/pay\/(create|[0-9a-f-]{36})$/.test(url) ? Response.json(change(await answer.json())) : answer
  })
}

test.each<[string, (answer: Record<string, unknown>) => object, string]>([
  ['the BSV to somebody else', (a) => ({ ...a, to_address: '1K6LZdwpKT5XkEZo2T2kW197aMXYbYMc4f' }), 'another address'],
  ['ten times the price', (a) => ({ ...a, amount: 10 * Number(a.amount) }), 'more than the'],
])('no order is started that would pay %s', async (_, lie, said) => {
  const bank = await visit()
  await lying(lie)
  // startOrder throws before its result is assigned, so order stays null and the reason lands in
  // note.
  expect(await bank.partner.start(100, SOL_ADDRESS)).toBe(false)
  expect([bank.partner.order, bank.partner.note]).toEqual([null, expect.stringContaining(said)])
})

test('when the price has changed, the first press orders nothing, and the next one orders at the new price', async () => {
  const bank = await visit()
  const price = Number(bank.partner.price(100))
  const { coins } = network.price
  // At half its dollar price, twice as much SOL is needed. The old quote no longer covers that, so
  // start refuses and fetches new quotes. The wait asks for 1.9 times the old price rather than
  // exactly 2, which leaves room for small differences.
  coins.sol /= 2
  expect(await bank.partner.start(100, SOL_ADDRESS)).toBe(false)
  await vi.waitUntil(() => Number(bank.partner.price(100)) > 1.9 * price)
  await order(bank)
  // The prices belong to the shared network, so the old one is put back for the tests that follow.
  coins.sol *= 2
})

test('an order that the partner has forgotten can be called off only after it has expired', async () => {
  await order(await visit())
  const { changeOrder, openOrderOf } = await import('./orders.ts')
  network.fault('swaps', { refuse: { status: 404 }, only: `/pay/${openOrderOf(who)?.id}` })
  // In the first round the order has not expired, so the 404 is passed on as an error and the
  // order stays. In the second, expiresAt is 1 second after the epoch, long past, so the same
  // refusal counts as called off.
  for (const isOver of [false, true]) {
    const open = openOrderOf(who)
    if (open && isOver) changeOrder(open, { expiresAt: 1 })
    const { partner } = await visit()
    expect([await partner.callOff(), partner.order === null]).toEqual([isOver, isOver])
  }
  network.fault('swaps', null)
  // Zorta knows the order again, yet it does not come back, because calling it off also closed it
  // in storage.
  expect((await visit()).partner.order).toBeNull()
})

// The first two cases reach problemOf, because the order looks completed; 10,499 is one satoshi
// below what an order for $100 asks for. The failure never gets that far: hear ends the order on
// its status alone.
test.each<[string, (answer: Record<string, unknown>) => object, string]>([
  ['a satoshi too little', (a) => ({ ...a, received_sat: 10_499 }), 'Zorta paid less than the chips cost.'],
  ['a swap', (a) => ({ ...a, mode: 'swap' }), 'That is not a checkout.'],
  ['a failure', (a) => ({ ...a, status: 'failed' }), 'Failed: Zorta refunds the address you paid from'],
])('no chips are bought when an order ends with %s', async (_, lie, said) => {
  const before = potPayments()
  const payTo = await order(await visit())
  network.chains.coins.sol.pay(payTo, 10_000_000n)
  await lying(lie)
  const { partner } = await visit()
  await vi.waitUntil(() => partner.order?.done)
  expect([partner.order?.note, await chips(), potPayments() - before]).toEqual([said, 0, 0])
})

test('an order that nobody paid can be called off, and one that was paid goes on', async () => {
  const bank = await visit()
  await order(bank)
  // Orders are looked up by identity, so another player on this device does not see this one.
  expect((await import('./orders.ts')).openOrderOf('1Somebody')).toBeNull()
  expect(localStorage.getItem('casino.zorta.v1')).not.toMatch(/"secret":"[0-9a-f]{32}"/)
  await bank.partner.callOff()
  expect([bank.partner.order, bank.partner.note]).toEqual([null, 'Called off. Nothing was paid.'])
  const payTo = await order(bank)
  network.chains.coins.sol.pay(payTo, 10_000_000n)
  // The status is asked again at the press, so a payment that has come in meanwhile wins. The
  // order stays and is still followed, which is why the chips arrive without another press.
  await bank.partner.callOff()
  expect(bank.partner.note).toContain('Zorta has your payment already')
  await vi.waitUntil(() => bank.partner.order?.done)
  expect(await chips()).toBe(100)
})

test('chips on the house cost nothing, and do not count as bought', async () => {
  // The number is given before the visit, because visit waits until the bank has settled whether
  // chips are free.
  network.numbers.set(who, [1])
  const before = potPayments()
  const bank = await visit()
  expect(await bank.buy(500)).toBe(true)
  const { boughtOf } = await import('../chips/chips.ts')
  expect([await chips(), boughtOf(who), potPayments() - before]).toEqual([500, 0, 0])
  // The chips were copied at once, so they are safe even if the phone is lost now.
  expect(told.at(-1)).toBe('copied')
})

test('an address must have the right form for its coin, and long prices are cut to fewer decimals', () => {
  // Spaces around an address are ignored, and hex digits may be in either case, but HYPE needs the
  // leading 0x.
  const typed = [
    isPayFromAddress('SOL', ` ${SOL_ADDRESS} `),
    isPayFromAddress('HYPE', `0x${'aB'.repeat(20)}`),
    isPayFromAddress('HYPE', 'ab'.repeat(20)),
    isPayFromAddress('BELLS', 'b'.repeat(24)),
  ]
  expect(typed).toEqual([true, true, false, false])
  // HYPE keeps 12 decimals, so the last six digits are cut off, not rounded. A price without a
  // decimal point stays as it is, and the zero of "20" survives.
  expect([placesText('0.000075376884422111', 'HYPE'), placesText('20', 'BELLS')]).toEqual(['0.000075376884', '20'])
})
