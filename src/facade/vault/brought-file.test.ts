import '../../../test/killable-app.ts'
import { expect, test } from 'vitest'
import { generateMnemonic } from '#chain/keys/bip39.ts'
import { firstApp, PASSWORD } from '../../../test/killable-app.ts'
import { person } from '../../../test/person.ts'

test('a stranger’s wallet file does not decide who gets the money of a wallet that is added later', async () => {
  const { app, network } = await firstApp()
  const [{ requireWallet, session }, { seal }] = await Promise.all([import('../session.ts'), import('./seal.ts')])
  const trusted = async () => (await app.brc100.status()).trusted.map(({ originator }) => originator)
  await app.wallet.settings({ spendFromAllWallets: true })
  session.permissions?.trustApp('shop.example', 1_000_000)
  const file = JSON.stringify(await seal(requireWallet().export(), PASSWORD))

  await app.vault.importFile(file)
  await app.vault.unlock(PASSWORD)
  // It may as well be the user's own file, from their last phone.
  expect(await trusted()).toContain('shop.example')
  const { sources } = await app.wallet.addMnemonic(generateMnemonic())
  expect(await trusted()).not.toContain('shop.example')
  network.main.pay(sources.at(-1)?.keys[0]?.address ?? '', 100_000)
  await app.wallet.refresh()
  // The change would go to the wallet in front, which is the stranger's.
  await expect(app.wallet.send({ to: person('bob').address, satoshis: 1_000 })).rejects.toThrow('switch to the one')

  // What users allow from then on stays.
  session.permissions?.trustApp('tea.example', 1_000)
  await app.wallet.createNative('Savings')
  expect(await trusted()).toContain('tea.example')
  await app.vault.lock()
  await network.close()
})
