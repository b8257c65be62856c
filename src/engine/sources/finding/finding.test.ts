/*
 * Checks the searches that find what a phrase holds beyond its usual addresses: a single address,
 * money at an old-style one, and Sigils seen only in the history. One test network serves the
 * whole file, and each test opens a phrase wallet, pays or derives an address, then runs the
 * search. The expected path, balance or asset is known because the test itself placed it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { deriveAt, templateById } from '#chain/keys/templates.ts'
import { addressesForWif } from '#chain/keys/wif.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { sigilScript } from '../../../../network/assets.ts'
import type { Network } from '../../../../network/open.ts'
import { phraseWallet } from '../../holdings.testing.ts'
import { openChain } from '../../payments/on-chain.testing.ts'

let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())

// The indexes 7 and 9 lie within the first search's limit of 10 and beyond the second one's limit
// of 0, so the same address is found once and then missed.
test.each([
  ['its usual form', 'bip44-bsv-ord', 1, 7, 'compressed'],
  ['its old form', 'bare-flat', 0, 9, 'uncompressed'],
] as const)('an address of a phrase is found in %s', async (_form, templateId, branch, index, form) => {
  const { wallet, id } = await phraseWallet()
  const { root } = wallet.material.get(id) ?? {}
  const template = templateById(templateId)
  if (!root || !template) throw new Error('no phrase')
  const { path, privKey } = deriveAt(root, template, branch, index)
  const address = addressesForWif(privKey)[form]
  const told: [number, number][] = []
  const onProgress = (done: number, total: number) => void told.push([done, total])
  // The spaces around the address check that pasted text need not be trimmed first.
  expect(await wallet.locateAddress(id, ` ${address} `, { maxIndex: 10 })).toEqual({
    path,
    templateId,
    branch,
    index,
    label: template.label,
  })
  expect(await wallet.locateAddress(id, address, { maxIndex: 0, onProgress })).toBeNull()
  // 24 branches and the master key.
  expect(told).toEqual([[25, 25]])
  // A testnet address is refused with a reason; a null would wrongly suggest that the search had
  // run and found nothing.
  await expect(wallet.locateAddress(id, 'mipcBbFg9gMiCh81Kj8tqqdgoZub1ZJRfn')).rejects.toThrow('testnet address')
})

test('money at an old-style address of a phrase is found, and marked as needing the backup file besides the words', async () => {
  const { wallet, id } = await phraseWallet()
  const { root } = wallet.material.get(id) ?? {}
  const template = templateById('bare-flat')
  if (!root || !template) throw new Error('no phrase')
  const address = addressesForWif(deriveAt(root, template, 0, 3).privKey).uncompressed
  network.main.pay(address, 50_000)
  // Only the place is given, not the address form, yet the money paid to the uncompressed address
  // must show up.
  await wallet.adoptPath(id, { templateId: template.id, branch: 0, index: 3 })
  // No block was mined after the payment, so the amount counts as unconfirmed.
  expect(wallet.state().balances).toMatchObject([{ unconfirmed: 50_000, needsFile: true }])
})

test('an address that was given out but not paid yet is still read after the phrase is searched again', async () => {
  const { wallet, id } = await phraseWallet()
  network.main.pay((await wallet.receiveAddress(id)).address, 5_000)
  await wallet.refresh()
  // This address has no history when the rescan runs. If the rescan kept only used addresses, the
  // later payment would be missed and the total would stay at 5,000 instead of 12,000.
  const { address } = await wallet.receiveAddress(id, { fresh: true })
  await wallet.rescan(id)
  network.main.pay(address, 7_000)
  await wallet.refresh()
  expect(wallet.state().totalSatoshis).toBe(12_000)
})

test('a search through a phrase ends when the wallet is locked', async () => {
  const { wallet, id } = await phraseWallet()
  // Not awaited yet, so that the wallet closes while the search is under way. The high limit keeps
  // it from ending first.
  const searching = wallet.locateAddress(id, '1BoatSLRHtKNngkdXEeobR76b53LETtpyT', { maxIndex: 20_000 })
  wallet.close()
  await expect(searching).rejects.toThrow('The wallet is locked.')
})

test('a Sigil that no index lists is found in the history, and never spent as money', async () => {
  const { wallet, id } = await phraseWallet()
  const { address } = await wallet.receiveAddress()
  // Two outputs of equal value go to the same address: number 0 carries the Sigil and number 1 is
  // plain money. Finding just one asset shows that the script decides, not the amount.
  const { txid } = network.main.pay([
    {
      script: sigilScript(address, { metadata: { name: 'Taco #12', description: 'One of the first.' } }),
      satoshis: 700,
    },
    { script: p2pkhScript(address), satoshis: 700 },
  ])
  const outpoint = `${txid}_0`
  network.main.mine()
  const said: string[] = []
  expect(await wallet.deepScan([id], (message) => void said.push(message))).toMatchObject({ found: 1, added: 1 })
  // The series name is the asset's name without its number: "Taco #12" gives "Taco".
  expect(wallet.sigils).toMatchObject([{ outpoint, address, sourceId: id, seriesName: 'Taco' }])
  expect(wallet.protectedSet.has(outpoint)).toBe(true)
  // Without ids, the scan covers all wallets. It finds the same Sigil again but adds nothing,
  // because its outpoint is already listed.
  expect(await wallet.deepScan()).toMatchObject({ found: 1, added: 0, truncated: [] })
  expect(said).toContain(`Reading history for ${address.slice(0, 10)}…`)
})
