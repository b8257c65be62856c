// The phone is gone, and its user has the twelve words.
import '../../test/killable-app.ts'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { addressOf } from '#chain/keys/address.ts'
import { PeerPay } from '#chains/mail/peer-pay.ts'
import { fromHex } from '#common/bytes.ts'
import { hosts } from '#common/hosts.ts'
import type { Quenrix } from '#common/types/facade.ts'
import { PHRASE } from '#engine/holdings.testing.ts'
import type { Network } from '../../network/open.ts'
import { friendKey } from '../../network/services/friends.ts'
import { type TestWallet, testWallet } from '../../network/services/test-wallet.ts'
import { firstApp, killedAt, newPhone, openApp } from '../../test/killable-app.ts'

let network: Network
let app: Quenrix
let pub = ''
let bob: TestWallet

beforeAll(async () => {
  ;({ network } = await firstApp())
  await newPhoneOfMine()
  const own = await app.wallet.identityAddress()
  ;({ pub } = own)
  network.reader.keys.set(own.address, pub)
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

const newPhoneOfMine = async () => {
  app = await newPhone(network, PHRASE)
}

async function total(): Promise<number> {
  network.main.mine()
  return (await app.wallet.refresh()).totalSatoshis
}

test('money by paymail and to the key of an app is there, however soon after it the phone was lost', async () => {
  const before = await total()
  network.paymails.pay(pub, 11_000, 'dave@friends.example')
  expect((await app.paymail.take()).taken).toHaveLength(1)
  await newPhoneOfMine()
  expect(await total()).toBe(before + 11_000)

  const { address } = await app.wallet.rememberDerivedKey([0, 'some page'], 'key', 'anyone')
  network.main.pay(address ?? '', 22_000)
  await app.vault.lock()
  await newPhoneOfMine()
  expect(await total()).toBe(before + 33_000)
})

test('a paymail is not called taken as long as a new phone would not find its money', async () => {
  const before = await total()
  network.paymails.pay(pub, 5_000, 'dave@friends.example')
  network.fault('reader', { refuse: { status: 503 }, only: 'api/book' })
  expect((await app.paymail.take()).taken).toHaveLength(1)
  expect(network.paymails.waiting(pub)).toHaveLength(1)
  network.fault('reader', null)
  await newPhoneOfMine()
  expect(await total()).toBe(before)
  expect((await app.paymail.take()).taken).toHaveLength(1)
  expect([await total(), network.paymails.waiting(pub)]).toEqual([before + 5_000, []])
})

test('who was being paid by the lost phone is paid once, and told', async () => {
  const before = await total()
  const bobsPay = new PeerPay(bob.wallet, hosts.reader)
  await killedAt('sendMessage', 'asking', () => app.pay.send(undefined, bob.identityKey, 20_000))
  await newPhoneOfMine()
  await total()
  await app.pay.send(undefined, bob.identityKey, 20_000)
  expect((await bobsPay.waiting()).map(({ token }) => token.amount)).toEqual([20_000])
  expect(before - (await total())).toBeLessThan(21_000)
})

test('a server that the lost phone had paid for comes, and nobody is asked to pay again', async () => {
  const buy = async (agree: () => Promise<boolean>) => {
    // Of the app that runs now.
    const { buyBoard } = await import('#people/boards/buy-board.ts')
    const { address } = await app.wallet.identityAddress()
    return buyBoard(address, { slug: 'TEAS', name: 'Teas', description: '' }, agree)
  }
  network.main.pay((await app.wallet.identityAddress()).address, 100_000_000)
  await total()
  await killedAt('arc/v1/tx', 'answered', () => buy(async () => true))
  await newPhoneOfMine()
  await total()
  const agree = vi.fn(async () => false)
  expect(await buy(agree)).toMatchObject({ slug: 'TEAS' })
  expect(agree).not.toHaveBeenCalled()
})

test('a payment that was on its way is told as open', async () => {
  const to = addressOf(fromHex(bob.identityKey))
  await killedAt('arc/v1/tx', 'answered', () => app.wallet.send({ to, satoshis: 4_000 }))
  await newPhoneOfMine()
  expect((await app.wallet.state()).cutShort).toMatchObject([{ sent: 4_000 }])
})

test('who wants no copies at the network has none there', async () => {
  const to = addressOf(fromHex(bob.identityKey))
  await killedAt('arc/v1/tx', 'answered', () => app.wallet.send({ to, satoshis: 5_000 }))
  app = await openApp(network)
  await app.wallet.settings({ addressBook: false })
  await app.vault.lock()
  await newPhoneOfMine()
  expect((await app.wallet.state()).cutShort).toBeUndefined()
})
