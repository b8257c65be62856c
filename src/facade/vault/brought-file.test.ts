import '../../../test/killable-app.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { generateMnemonic } from '#chain/keys/bip39.ts'
import type { Quenrix } from '#common/types/facade.ts'
import type { Network } from '../../../network/open.ts'
import { firstApp, newPhone, openApp, PASSWORD } from '../../../test/killable-app.ts'
import { person } from '../../../test/person.ts'

const TXID = 'ab'.repeat(32)

let network: Network
let app: Quenrix

beforeAll(async () => {
  ;({ app, network } = await firstApp())
})
afterAll(async () => {
  await app.vault.lock()
  await network.close()
})

test('a stranger’s wallet file does not decide who gets the money of a wallet that is added later', async () => {
  const [{ requireWallet, session }, { seal }] = await Promise.all([
    import('../session.ts'),
    import('./sealing/seal.ts'),
  ])
  const trusted = async () => (await app.brc100.status()).trusted.map(({ originator }) => originator)
  await app.wallet.settings({ spendFromAllWallets: true })
  session.permissions?.trustApp('shop.example', 1_000_000)
  // The file also says what somebody's payment was for.
  const engine = requireWallet()
  engine.woc.outlines.set(TXID, '01000000000000000000')
  engine.pageKept = { txids: new Set([TXID]), heights: new Set() }
  engine.snapshot()
  // It also brings a plan, with which the casino would store anything under any key.
  const plan = 'casino.writing.v1'
  const belongings = { [plan]: '[["quenrix.paid.tips.v1","[]"]]' }
  const file = JSON.stringify(await seal({ ...engine.export(), belongings }, PASSWORD))

  await app.vault.importFile(file)
  await app.vault.unlock(PASSWORD)
  expect(localStorage.getItem(plan)).toBeNull()
  // It may as well be the user's own file, from their last phone.
  expect(await trusted()).toContain('shop.example')
  expect(requireWallet().woc.outlines.size).toBe(1)
  const { sources } = await app.wallet.addMnemonic(generateMnemonic())
  expect(await trusted()).not.toContain('shop.example')
  expect(requireWallet().export().snapshot?.pageTxs).toBeUndefined()
  network.main.pay(sources.at(-1)?.keys[0]?.address ?? '', 100_000)
  await app.wallet.refresh()
  // The change would go to the wallet in front, which is the stranger's.
  await expect(app.wallet.send({ to: person('bob').address, satoshis: 1_000 })).rejects.toThrow('switch to the one')

  // What users allow from then on stays.
  session.permissions?.trustApp('tea.example', 1_000)
  await app.wallet.createNative('Savings')
  expect(await trusted()).toContain('tea.example')
})

test('a stranger’s wallet file is not trusted, even if the first wallet that is added to it is only saved at the second try', async () => {
  app = await newPhone(network)
  await app.wallet.settings({ spendFromAllWallets: true })
  const { dataFiles } = await import('#phone/phone.ts')
  await app.vault.importFile((await dataFiles.read('vault.json')) ?? '')
  await app.vault.unlock(PASSWORD)
  const writing = vi.spyOn(dataFiles, 'write').mockRejectedValue(new Error('no room'))
  await expect(app.wallet.createNative()).rejects.toThrow('no room')
  await (await import('./queue.ts')).savesThrough()
  writing.mockRestore()

  app = await openApp(network)
  const { state } = await app.wallet.createNative()
  expect(state.settings.spendFromAllWallets).toBe(false)
})
