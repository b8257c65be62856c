// The user locks the wallet while a payment is still being prepared. It goes out all the same, and nobody sees that.
import '../../test/killable-app.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { announce } from '#common/events.ts'
import type { Quenrix } from '#common/types/facade.ts'
import type { Network } from '../../network/open.ts'
import { firstApp, metAt, newPhone, openApp } from '../../test/killable-app.ts'
import { person } from '../../test/person.ts'

const SOL_PAYEE = 'US517G5965aydkZ46HS38QLi7UQiSojurfbQfKCELFr'

let network: Network
let app: Quenrix

beforeAll(async () => {
  ;({ network } = await firstApp())
  app = await newPhone(network)
  const own = await app.wallet.identityAddress()
  const bob = person('bob')
  for (const { address, pub } of [own, bob]) network.reader.keys.set(address, pub)
  network.numbers.set(bob.address, [8])
  for (let coins = 0; coins < 5; coins++) network.main.pay(own.address, 100_000)
  network.main.mine()
  await app.wallet.refresh()
  network.chains.coins.sol.pay((await app.chains.accounts()).sol ?? '', 20_000_000_000n)
})
afterAll(async () => {
  await app.vault.lock()
  await network.close()
})

const beginLocking = async () => announce('quenrix:locking')

test.each<[string, string, () => Promise<object>]>([
  ['a person', 'mail/lookup', () => app.pay.send(undefined, '#8', 4_600)],
  ['a paymail', 'paymail/of', () => app.paymail.send(undefined, 'lena@friends.example', 4_600)],
  ['an address on another chain', 'solana', () => app.chains.send('sol', SOL_PAYEE, '0.5')],
])(
  'a payment to %s that left while the wallet was being locked is not made again after a restart',
  async (_, place, pay) => {
    await metAt(place, beginLocking, pay)
    // By now, a payer who can see the screen has read that it went.
    await new Promise((resolve) => setTimeout(resolve, 1_100))
    app = await openApp(network)
    expect(await pay()).toHaveProperty('before')
  },
)
