// A Twetch account is linked to the wallet by its keys or by a payment. What it holds is shown, and arrives where it is
// sent.
import { P2PKH, PrivateKey, Transaction } from '@bsv/sdk'
import { expect, test } from 'vitest'
import { testAddressOf } from '#chain/keys/test-address.ts'
import { utf8 } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import { makeSigil } from '../../network/assets.ts'
import { addTwetchUser } from '../../network/services/twetch/accounts.ts'
import { addWalletByPhrase, follow, openApp } from './drive/app-driver.ts'
import { fund, openWallet } from './drive/open-wallet.ts'
import { network } from './drive/stage.ts'

/** Twetch knows these words as its user #7, Ann. */
const ANN = `${'zoo '.repeat(11)}wrong`
/**
 * Both pieces are made at this address, so the phrase above must lead the wallet to it, or "Yours"
 * has no #1 to send.
 */
const ANNS_PIECES = '1JHhHboY3vsEjqyf8QuCXbCBRXpJebU8Q9'
/**
 * Hashing a fixed word gives the same key, and so the same address, on each run.
 */
const mira = new PrivateKey([...sha256(utf8('mira'))])
const KEEPERS = 'c'.repeat(64)

/** Mira pays from her own Twetch wallet, which is not in this app. */
async function payFromMira(to: string, satoshis: number): Promise<void> {
  // The whole earlier transaction is needed, because signing reads the amount and the locking
  // script of the output it spends.
  const sourceTransaction = Transaction.fromBinary([...network.main.pay(mira.toAddress(), 10_000).raw])
  const payment = new Transaction()
  const unlockingScriptTemplate = new P2PKH().unlock(mira)
  payment.addInput({ sourceTransaction, sourceOutputIndex: 0, unlockingScriptTemplate })
  // There is no change output, so what is left of the 10,000 goes to the fee: a payment of 1,500
  // would leave 8,500. `satoshis` must stay below 10,000.
  payment.addOutput({ satoshis, lockingScript: new P2PKH().lock(to) })
  // Signing comes last, since the signature covers the outputs as well; one added later would make
  // it invalid.
  await payment.sign()
  network.main.accept(payment.toUint8Array())
}

test('one Twetch account is linked by its keys, another by a payment, and a piece can be sent between them', async () => {
  const publicKey = mira.toPublicKey().toString()
  // Mira's key is never added to the wallet, so #42 can't be linked by keys as #7 is. Her
  // `nftAddress` is also where a piece sent to #42 should go.
  addTwetchUser(network, { id: 42, name: 'Mira', publicKey, nftAddress: mira.toAddress() })
  network.twetch.collections.push({ id: KEEPERS, name: 'Lantern Keepers' })
  for (const number of [1, 2]) makeSigil(network.main, ANNS_PIECES, { collectionId: KEEPERS, metadata: { number } })
  const { page } = await openWallet()
  await fund(page, 1_000_000)
  await addWalletByPhrase(page, ANN, 'Old Twetch')
  const [account] = await page.evaluate(() => window.quenrix.wallet.twetchWallets())
  // Mined before the app looks: 12,345 / 100,000,000 gives the 0.00012345 tBSV expected below.
  network.test.pay(testAddressOf(account?.accountAddress ?? ''), 12_345)
  network.test.mine()

  const zevizo = await openApp(page, 'Zevizo')
  await follow(page, 'Twetch', 'Ask Twetch')
  await zevizo.getByText('Twetch says this phrase is user #7, Ann.').waitFor()
  await follow(page, 'Confirm with Twetch')
  await zevizo.getByText(/^Confirmed by Twetch: this phrase is user #7/).waitFor()
  await follow(page, { 'Your Twetch user number': '#7' }, 'Link')
  await zevizo.getByText("Twetch #7 is linked to this Quenrix wallet, signed by that account's own keys.").waitFor()

  await follow(page, 'Test BSV', 'Check')
  await zevizo.getByText('12,345 test sats (0.00012345 tBSV)').waitFor()
  const friend = testAddressOf(mira.toAddress())
  await follow(page, { 'To a test address': friend, 'Test sats, or all': '1,000' }, 'Send test BSV')
  await zevizo.getByText(/^Sent 1,000 test sats/).waitFor()

  await follow(page, { 'Your Twetch user number': '42' }, 'Link', 'Link with a payment')
  // `parseInt` stops at the space, so "1234 sats" becomes 1234. The pattern allows no thousands
  // separator.
  const sats = Number.parseInt(await zevizo.getByText(/^\d+ sats$/).innerText(), 10)
  // The address may be shown in spaced groups, and has to be joined again before it can be paid.
  const to = (await zevizo.locator('code').first().innerText()).replace(/\s/g, '')
  // The payment that was asked for is still there after a look at another page.
  await follow(page, /^Yours/, 'Twetch')
  await zevizo.getByText(`${sats} sats`).waitFor()
  // Amount and address are the ones the page asked for. The link must then appear without another
  // press in the app.
  await payFromMira(to, sats)
  await zevizo.getByText('Twetch #42 is linked to this Quenrix wallet, by its payment from Twetch.').waitFor()
  await zevizo.getByRole('list', { name: 'Linked accounts' }).getByText('#42 · Mira').waitFor()

  await follow(page, /^Yours/, /#1/, { 'Send to an address, or a Twetch user (#13)': '#42' }, 'Next')
  await page.getByText(/^To Twetch user 42's Derev address/).waitFor()
  await follow(page, 'Send')
  await page.getByText(/^Sent to Twetch user 42\./).waitFor()
  // The `$` keeps the pattern to names that end in #1, so piece #2, which stays, isn't counted.
  await expect.poll(() => zevizo.getByRole('button', { name: /#1$/ }).count()).toBe(0)

  // On the collection's page at Twetch, a layer leads to its pieces in this app.
  const there = new URL('/market/lantern-keepers', network.hosts.twetchSite).href
  await page.evaluate((detail) => {
    window.dispatchEvent(new CustomEvent('quenrix:twetch-layer', { detail }))
  }, there)
  // Two pieces were made and #1 went to Mira, which leaves one.
  await follow(page, 'You hold 1 of Lantern Keepers · see them in Quenrix')
  await zevizo.getByText('You hold 1 of these.').waitFor()
  await page.context().close()
})
