/*
 * Runs the linking of a Twetch account, by its keys and by a payment, against one network that all
 * tests here share, while the stored values and the fake wallet are made new before each test.
 * Links on that network therefore outlive the test that made them, so the order counts: the first
 * test needs an account without links, and the payment test leaves one behind. The last tests
 * check how links to pages are read and how slugs are made, without the network.
 */
import '../../../test/page-in-node.ts'
import { P2PKH, PrivateKey, Transaction } from '@bsv/sdk'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import {
  askLinkPayment,
  findLinkPayment,
  finishLinkPayment,
  payLinkAmount,
  pendingPayLink,
} from '#apps/twetch/link/pay-link.ts'
import { signMessage } from '#chain/keys/signed-message.ts'
import { utf8 } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import { setHosts } from '#common/hosts.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { addTwetchUser } from '../../../network/services/twetch/accounts.ts'
import { type FakeFacade, fakeFacade } from '../../../test/fake-facade.ts'
import { person, walletOf } from '../../../test/person.ts'
import { MAIN_ID, sampleState } from '../../../test/samples.ts'
import { parseTwetchUrl, slugOf } from './addresses.ts'
import { linkTwetchByKeys, twetchLinksOf, unlinkTwetch } from './links.ts'
import { offerTwetchLinkLater, shouldOfferTwetchLink } from './offer.ts'

const ann = person('ann')
/**
 * Hashing a name gives the same 32-byte key on each run, so the wallet below can sign again with
 * the key of 'account'.
 */
const secretOf = (name: string) => sha256(utf8(name))
const accountKey = new PrivateKey([...secretOf('account')])
const account = accountKey.toAddress()
const receiveKey = secretOf('receive')
const receiveAddress = new PrivateKey([...receiveKey]).toAddress()

let network: Network
let facade: FakeFacade
beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
  const publicKey = accountKey.toPublicKey().toString()
  addTwetchUser(network, { id: 42, name: 'Ann T', publicKey, nftAddress: account })
})
afterAll(() => network.close())
// Without the clearing, a "linked" mark stored by the first test could make the later offer test
// pass for the wrong reason.
beforeEach(() => {
  localStorage.clear()
  facade = fakeFacade({
    wallet: {
      ...walletOf(network, ann),
      state: sampleState(),
      receiveAddress: { address: receiveAddress, path: 'm', sourceId: MAIN_ID },
      refresh: sampleState(),
      noteTwetchLink: true,
      // Signs with the receiving key whichever address is asked for, so the proof only fits
      // `receiveAddress`.
      proveAddresses: ([address = ''], t) => ({
        [address]: signMessage(receiveKey, `morvik-link-proof|${ann.address}|${address}|${t}`),
      }),
      // The returned `t` has to be the one inside the signed text, in whole seconds, or the
      // signature could not be checked against the returned fields.
      twetchLink: (_, user) => {
        const t = Math.floor(Date.now() / 1000)
        const sig = signMessage(secretOf('account'), `quenrix-twetch-link|${ann.address}|${user}|${t}`)
        return { user, account, t, sig }
      },
    },
  })
})

/** Pays from the Twetch account, with a coin from the faucet. Returns the txid. */
async function payFromAccount(to: string, satoshis: number): Promise<string> {
  // The SDK reads the amount and script of the spent coin from this whole transaction when it
  // signs. There is no change output, so whatever `satoshis` leaves of the 10,000 goes to the fee.
  const sourceTransaction = Transaction.fromBinary([...network.main.pay(account, 10_000).raw])
  const transaction = new Transaction()
  const unlockingScriptTemplate = new P2PKH().unlock(accountKey)
  transaction.addInput({ sourceTransaction, sourceOutputIndex: 0, unlockingScriptTemplate })
  transaction.addOutput({ satoshis, lockingScript: new P2PKH().lock(to) })
  await transaction.sign()
  return network.main.accept(transaction.toUint8Array()).txid
}

// The first offer check stores '0' for "linked", which does not stop the second one from asking
// the network again; that one finds the new link and answers false.
test('a Twetch account can be linked by its keys, and unlinked again', async () => {
  expect(await shouldOfferTwetchLink()).toBe(true)
  const txid = await linkTwetchByKeys(MAIN_ID, 42)
  expect(await twetchLinksOf(ann.address)).toMatchObject([{ user: 42, name: 'Ann T', account, txid, via: 'keys' }])
  // `nft` is null because the fake proof carries none, although the user was added with an
  // `nftAddress`.
  expect(facade.argsOf('wallet.noteTwetchLink')).toMatchObject([[{ user: 42, account, nft: null, txid, via: 'keys' }]])
  expect(await shouldOfferTwetchLink()).toBe(false)
  await unlinkTwetch(42)
  expect(await twetchLinksOf(ann.address)).toEqual([])
})

test('a Twetch account whose keys are elsewhere is only linked by a payment of the exact amount', async () => {
  const plan = await askLinkPayment(42)
  expect(plan).toMatchObject({ user: 42, name: 'Ann T', account, to: receiveAddress, identity: ann.address })
  expect(pendingPayLink(ann.address)).toEqual(plan)
  // One satoshi too much must not count. Finishing with this payment does not throw, so the empty
  // list of links is what shows that it proved nothing.
  const wrong = await payFromAccount(receiveAddress, plan.sats + 1)
  expect(await findLinkPayment(plan)).toBeNull()
  await finishLinkPayment(plan, wrong)
  expect(await twetchLinksOf(ann.address)).toEqual([])

  const payment = await payFromAccount(receiveAddress, plan.sats)
  // The amount depends on the identity that started the link, so another identity can't finish it.
  const bob = person('bob')
  facade.set({ wallet: { identityAddress: { pub: bob.pub, address: bob.address }, signRecord: bob.signRecord } })
  await expect(finishLinkPayment(plan, payment)).rejects.toThrow('You started this link with another wallet')
  // With the first identity back, the same payment still completes the link: the refusal did not
  // use it up.
  facade.set({ wallet: walletOf(network, ann) })
  expect(await findLinkPayment(plan)).toBe(payment)
  const txid = await finishLinkPayment(plan, payment)
  expect(await twetchLinksOf(ann.address)).toMatchObject([{ user: 42, account, txid, via: 'payment' }])
  expect(pendingPayLink(ann.address)).toBeNull()
  await expect(askLinkPayment(43)).rejects.toThrow('Twetch knows no such user.')
})

test('a payment that was asked for to link an account is forgotten after a day', async () => {
  // Only the date is faked, so real timers keep running for whatever the awaited calls need.
  vi.useFakeTimers({ toFake: ['Date'] })
  const plan = await askLinkPayment(42)
  vi.setSystemTime(Date.now() + 86_399_000)
  expect(pendingPayLink(ann.address)).toEqual(plan)
  // 86,399 seconds after asking, the plan is still pending; this last second makes it exactly
  // 86,400, and it is gone.
  vi.setSystemTime(Date.now() + 1_000)
  expect(pendingPayLink(ann.address)).toBeNull()
  vi.useRealTimers()
  const amounts = Array.from({ length: 300 }, (_, t) => payLinkAmount(ann.address, 42, t))
  expect([Math.min(...amounts) >= 500, Math.max(...amounts) <= 999]).toEqual([true, true])
})

test('an offer to link an account is not shown again right after the user put it off', async () => {
  // The payment test left a link, which alone would make the answer false. Ending it first leaves
  // the delay as the only reason.
  await unlinkTwetch(42)
  await offerTwetchLinkLater()
  expect(await shouldOfferTwetchLink()).toBe(false)
})

/**
 * 64 hex digits in mixed case, to show that ids come out in lower case.
 */
const hash = 'Ab'.repeat(32)
// Ten digits are one too many for a user id, so that path is a plain page. A collection's name is
// decoded and lowercased but keeps its space, and the slash after `wallet` is dropped.
test.each([
  ['u/4242/collection', { kind: 'user', userId: 4242, collection: true }],
  ['u/1234567890', { kind: 'page' }],
  ['market/Pixel%20Foxes', { kind: 'collection', id: null, slug: 'pixel foxes' }],
  [`market/${hash}`, { kind: 'collection', id: hash.toLowerCase(), slug: null }],
  ['market/offers', { kind: 'page' }],
  [`t/${hash}`, { kind: 'post', txid: hash.toLowerCase() }],
  ['wallet/', { kind: 'wallet' }],
])('the Twetch page /%s is read as %j', (path, page) => {
  setHosts({ twetchSite: 'https://twetch.example' })
  expect(parseTwetchUrl(`https://WWW.twetch.example/${path}`)).toEqual(page)
  // The whole host is compared, so one that merely begins with the right name is refused.
  expect(parseTwetchUrl(`https://twetch.example.evil/${path}`)).toBeNull()
})

test('slugOf makes a slug of a title', () => {
  expect(slugOf(' Pixel Foxes: Side B! ')).toBe('pixel-foxes-side-b')
})
