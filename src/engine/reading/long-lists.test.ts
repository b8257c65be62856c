// The explorer limits the rows of a whole answer. If one address has a long list, there is no room for the addresses
// after it.
import { afterAll, beforeAll, expect, test } from 'vitest'
import { loadMnemonic } from '#chain/keys/bip39.ts'
import { deriveAt, templateById } from '#chain/keys/templates.ts'
import type { Network } from '../../../network/open.ts'
import { PHRASE } from '../holdings.testing.ts'
import { MasterWallet } from '../master-wallet.ts'
import { inWallet, onLedger, openChain } from '../payments/on-chain.testing.ts'

let network: Network
beforeAll(async () => {
  network = await openChain()
  // Both limits lie far below the 40 payments that the first address gets, so neither its history
  // nor its coins fit into one answer.
  Object.assign(network.explorerRows, { history: 12, coins: 3 })
})
afterAll(() => network.close())

test('a phrase with a busy address finds all its money again, and its history shows every payment', async () => {
  const template = templateById('bip44-bsv')
  if (!template) throw new Error('The template is gone.')
  const root = loadMnemonic(PHRASE)
  const pay = (index: number, satoshis: number) => {
    network.main.pay(deriveAt(root, template, 0, index).address, satoshis)
    network.main.mine()
  }
  // The amounts run from 100,000 to 100,039, and each payment is mined before the next, so no two
  // coins have the same value.
  for (let n = 0; n < 40; n++) pay(0, 100_000 + n)
  pay(3, 700_000)
  pay(15, 800_000)

  const wallet = new MasterWallet(null)
  await wallet.addMnemonic(PHRASE, 'Old phone')
  await wallet.refresh()
  // 40 coins at index 0, plus one each at indexes 3 and 15, make 42.
  expect(Object.keys(inWallet(wallet))).toHaveLength(42)
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))

  const first = await wallet.activityPage(null, { settle: true, limit: 30 })
  const second = await wallet.activityPage(null, { limit: 30, before: first.cursor })
  // The two pages have room for 60 entries. The set counts a payment that stands on both pages
  // once, so 42 is reached only if none is missing.
  expect(new Set([...first.entries, ...second.entries].map(({ txid }) => txid)).size).toBe(42)
  expect(second.more).toBe(false)
})
