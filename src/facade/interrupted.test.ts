// The phone kills the app in the middle of a payment, and its user opens it again.
import '../../test/killable-app.ts'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { lendCurveToLibrary } from '#chain/keys/library-backend.ts'
import { PeerPay } from '#chains/mail/peer-pay.ts'
import { hosts, setHosts } from '#common/hosts.ts'
import type { Quenrix } from '#common/types/facade.ts'
import { type Network, openNetwork } from '../../network/open.ts'
import { friendKey } from '../../network/services/friends.ts'
import { type TestWallet, testWallet } from '../../network/services/test-wallet.ts'
import { killedAt, openApp, PASSWORD, startApp } from '../../test/killable-app.ts'

let network: Network
let app: Quenrix
let own = { address: '', pub: '' }
let bob: TestWallet

beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
  lendCurveToLibrary()
  app = await startApp(network)
  await app.vault.create(PASSWORD)
  own = await app.wallet.identityAddress()
  network.reader.keys.set(own.address, own.pub)
  network.numbers.set(own.address, [7])
  for (let coins = 0; coins < 5; coins++) network.main.pay(own.address, 100_000)
  await total()
})
beforeEach(() => {
  bob = testWallet(network, friendKey(expect.getState().currentTestName ?? ''))
})
afterAll(async () => {
  await app.vault.lock()
  await network.close()
})

const bobsPay = () => new PeerPay(bob.wallet, hosts.reader)
/** What the wallet holds once the chain was read. */
async function total(): Promise<number> {
  network.main.mine()
  const { totalSatoshis } = await app.wallet.refresh()
  const { saveNow } = await import('./saving.ts')
  await saveNow()
  return totalSatoshis
}

test.each([
  ['arc/v1/tx', 'answered'],
  ['sendMessage', 'asking'],
] as const)('a person is paid once and finds the money when the app ended at %s', async (part, when) => {
  const before = await total()
  await killedAt(part, when, () => app.pay.send(undefined, bob.identityKey, 20_000))
  app = await openApp(network)
  // Nobody told the user that it is paid.
  await app.pay.send(undefined, bob.identityKey, 20_000)
  const [payment, ...others] = await bobsPay().waiting()
  if (!payment) throw new Error('Nothing waits.')
  await bobsPay().accept(payment)
  expect([bob.taken, others]).toEqual([[20_000], []])
  expect(before - (await total())).toBeLessThan(21_000)

  // Or the user leaves it at that.
  await killedAt(part, when, () => app.pay.send(undefined, bob.identityKey, 30_000))
  app = await openApp(network)
  await tellPayees()
  expect((await bobsPay().waiting()).map(({ token }) => token.amount)).toEqual([30_000])
  await app.pay.send(undefined, bob.identityKey, 30_000)
  expect(await bobsPay().waiting()).toHaveLength(1)
})

async function tellPayees() {
  const { paymailFor, peerPayFor } = await import('./services/payment-clients.ts')
  await Promise.all([peerPayFor().deliverKept(), paymailFor().tellKept()])
}

test('a paymail host hears of its payment when the app ended before it was told', async () => {
  const before = await total()
  const pay = (satoshis: number) => app.paymail.send(undefined, 'dave@friends.example', satoshis)
  await killedAt('arc/v1/tx', 'answered', () => pay(5_000))
  app = await openApp(network)
  expect(await pay(5_000)).toMatchObject({ told: true })
  await killedAt('/beef', 'asking', () => pay(6_000))
  app = await openApp(network)
  await tellPayees()
  // Asked for again now, it is known to be paid.
  expect(await pay(6_000)).toMatchObject({ told: true })
  expect(before - (await total())).toBeLessThan(12_000)
})

test('money that was taken in stays when the app ends as its message is cleared', async () => {
  const before = await total()
  await bobsPay().send(own.pub, 7_000)
  const [payment] = await app.pay.waiting()
  if (!payment) throw new Error('Nothing waits.')
  await killedAt('acknowledgeMessage', 'answered', () => app.pay.accept(undefined, payment))
  app = await openApp(network)
  expect(await total()).toBe(before + 7_000)

  network.paymails.pay(own.pub, 8_000, 'dave@friends.example')
  await killedAt('paymail/taken', 'answered', () => app.paymail.take())
  app = await openApp(network)
  expect(await total()).toBe(before + 15_000)
})

test.each([
  ['a', 'arc/v1/tx', 'asking'],
  ['b', 'arc/v1/tx', 'answered'],
  ['c', 'acknowledgeMessage', 'asking'],
] as const)('%s payment goes back once when the app ended at %s, %s', async (_, part, when) => {
  const before = await total()
  await bobsPay().send(own.pub, 10_000)
  const decline = async () => {
    const [payment] = await app.pay.waiting()
    if (payment) await app.pay.decline(undefined, payment)
  }
  await killedAt(part, when, decline)
  app = await openApp(network)
  await decline().catch(() => {})
  const back = await bobsPay().waiting()
  expect(back.map(({ token }) => token.amount)).toEqual([9_000])
  expect(Math.abs((await total()) - before)).toBeLessThan(1_000)
  expect(await app.pay.waiting()).toEqual([])
})
