// If a paying member of window.quenrix is called again while its first call runs, the two calls make only one payment.
import '../../test/page-in-node.ts'
import { expect, test, vi } from 'vitest'
import { pick } from '#common/json.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { installMobileFacade } from './frame.ts'
import { session } from './session.ts'

/**
 * Names of the members that were really begun, in order. A call that joins a running one adds
 * nothing here, so the length is the number of payments. Each test empties it first.
 */
const begun: string[] = []
/**
 * Ends only the payment begun last, because each new one replaces it.
 */
let finish = () => {}
// Vitest runs this mock ahead of the imports, so `begun` and `finish` may be touched only inside
// the members, which are called later.
vi.mock('./lazily.ts', () => ({
  lazily: (names: readonly string[]) =>
    Object.fromEntries(
      names.map((name) => [
        name,
        () => {
          begun.push(name)
          return new Promise<void>((resolve) => {
            finish = resolve
          })
        },
      ]),
    ),
}))

const PAYING = {
  pay: ['send'],
  paymail: ['send'],
  mnee: ['send'],
  chains: ['send'],
  wallet: [
    ...['send', 'payScripts', 'inscribe', 'sendAsset', 'sendAssets', 'buyListings', 'listOrdinal', 'pocketMove'],
    ...['launchToken', 'sendToken', 'fundToken', 'buyToken', 'buyLaunch', 'poolSwap', 'openPool', 'postSiteHead'],
    ...['registerName', 'renewName', 'foundParcel', 'foundParcels'],
  ],
}

test.each(Object.entries(PAYING).flatMap(([group, members]) => members.map((member) => [group, member] as const)))(
  'two calls of %s.%s at the same time make one payment',
  async (group, member) => {
    installMobileFacade()
    begun.length = 0
    const pay = pick(window.quenrix, group, member) as (...wish: unknown[]) => Promise<unknown>
    // Some members take a record, others take the payee and the amount.
    const press = () => pay({ to: 'ann', satoshis: 5 }, 'ann', 5)
    // Nothing is awaited between the two calls, so the first is still pending when the second
    // arrives.
    const presses = [press(), press()]
    expect(begun).toEqual([member])
    finish()
    await Promise.all(presses)
    // Once the first payment has ended, the same wish counts as a new one, and the list grows to
    // two.
    void press()
    expect(begun).toEqual([member, member])
  },
)

test('a second press for a name joins the first, even if the price has moved in between', () => {
  installMobileFacade()
  begun.length = 0
  const { wallet } = window.quenrix
  // Four calls, two payments: nothing ends in between, so the calls at 20,100 meet those begun at
  // 20,000.
  for (const price of [20_000, 20_100]) {
    void wallet.registerName('tea.vyk', '', price)
    void wallet.renewName('tea.vyk', price)
  }
  expect(begun).toEqual(['registerName', 'renewName'])
})

test('two orders of the same price at a partner are two payments, even if a lock hid the end of the first', async () => {
  installMobileFacade()
  begun.length = 0
  const { chains } = window.quenrix
  const first = chains.send('sol', 'partner', '1.5', 'order 1')
  // The session changes while the first payment runs, so it ends under another engine than it
  // began with. Its end must be noted all the same, or order 2 would join a payment that is over.
  session.engine = { identitySource: () => null, payingSourceIds: () => null } as unknown as MasterWallet
  finish()
  await first
  session.engine = null
  void chains.send('sol', 'partner', '1.5', 'order 2')
  expect(begun).toEqual(['send', 'send'])
})

test('sending all coins of another chain from one wallet, and then from the next, makes two payments', () => {
  installMobileFacade()
  begun.length = 0
  const sendAll = (id: string) => {
    // `sources` stays the same for each call, so only the id from `identitySource` tells the
    // wallets apart.
    const wallet = { sources: [{ id: 'first' }], identitySource: () => ({ id }), payingSourceIds: () => null }
    session.engine = wallet as unknown as MasterWallet
    void window.quenrix.chains.send('sol', 'purse', 'all')
  }
  // The first call begins a payment, the second joins it, and the third begins another because its
  // id differs.
  for (const id of ['first', 'first', 'second']) sendAll(id)
  session.engine = null
  expect(begun).toEqual(['send', 'send'])
})
