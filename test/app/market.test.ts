// Two people trade in two browsers. For one good, the seller gets the money; for another, the arbiter gives it back to
// the buyer.
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { addressOfP2pkh } from '#chain/scripts/p2pkh.ts'
import { HOUSE_ADDRESS } from '../../network/services/reader/house.ts'
import { createWallet, follow, openApp } from './drive/app-driver.ts'
import { fund } from './drive/open-wallet.ts'
import { browser, network } from './drive/stage.ts'

interface Trader {
  page: Page
  address: string
}

/**
 * Each trader gets a browser context of their own, so the two wallets share no storage. The
 * address can be read only once the wallet exists.
 */
async function trader(): Promise<Trader> {
  const context = await browser.newContext({ viewport: { width: 412, height: 915 }, reducedMotion: 'reduce' })
  const page = await context.newPage()
  await page.goto(network.app)
  await createWallet(page, 'correct horse battery')
  const { address } = await page.evaluate(() => window.quenrix.wallet.identityAddress())
  return { page, address }
}

/**
 * 3 BSV in all, which leaves plenty after two purchases of 0.4 BSV and their fees.
 */
const giveMoney = ({ page }: Trader) => fund(page, 100_000_000, 100_000_000, 100_000_000)

/**
 * The buyer types this text and the seller's page is searched for the same one, so it must come
 * through unchanged.
 */
const SHIP_TO = 'Ada Lind, Strandgatan 12'
/**
 * $10, at $25 for 1 BSV. The house keeps 2 percent of that, and the miners get 60 satoshis for moving it out of escrow.
 */
const TOTAL = 40_000_000
/**
 * 40,000,000 × 0.98 = 39,200,000, less 60 is 39,199,940 satoshis. A sale and a refund pay out the
 * same amount.
 */
const PAID_OUT = TOTAL * 0.98 - 60

/** How many satoshis an address got out of escrow. */
const gotFromEscrow = (address: string): number =>
  [...network.main.transactions()]
    .filter(({ spends, outputs }) => outputs.length === 1 && spends[0]?.script.length === 105)
    .flatMap(({ outputs }) => outputs)
    .reduce((sum, { script, satoshis }) => sum + (addressOfP2pkh(script) === address ? satoshis : 0), 0)

/**
 * A locator looks the article up anew on each use, so it still works after the list has been
 * opened again.
 */
const order = ({ page }: Trader, title: string) => page.getByRole('article', { name: title })
/** Opens the list of orders again, to see them as they are now. */
async function readOrders({ page }: Trader): Promise<void> {
  await follow(page, 'Back to the market', 'My orders')
}

test('two users trade from the listing to the review, and the money reaches the right one, even after a dispute', async () => {
  const [ann, bob] = await Promise.all([trader(), trader()])
  await giveMoney(bob)
  await openApp(ann.page, 'Market')
  for (const title of ['A blue bowl', 'A cracked bowl']) {
    // The price is typed with a decimal comma, and the buyer's page must show it as $10.00.
    await follow(ann.page, 'Sell something', { title, price: '10,00' }, 'List it')
    await ann.page
      .getByRole('status')
      .getByText(/^Listed/)
      .waitFor()
    // The status may still be the one from the bowl before. Only the button with this title proves
    // that this listing is there.
    await ann.page.getByRole('button', { name: title }).waitFor()
  }

  await openApp(bob.page, 'Market')
  for (const title of ['A blue bowl', 'A cracked bowl']) {
    await bob.page.getByRole('button', { name: title }).click()
    await follow(bob.page, { 'Ship to': SHIP_TO }, 'Buy for $10.00')
    const question = bob.page.getByRole('dialog')
    // $10 at $25 for 1 BSV is 0.4 BSV, the 40,000,000 satoshis of `TOTAL`.
    await question.getByText('0.4 BSV').waitFor()
    // The button that opened the question has the same name, so the search stays inside the
    // dialog.
    await question.getByRole('button', { name: 'Buy for $10.00' }).click()
    await bob.page.getByText(/^Bought\..* Your shipping address went to the seller alone, sealed\.$/).waitFor()
  }

  await follow(ann.page, 'My orders')
  for (const title of ['A blue bowl', 'A cracked bowl']) {
    await order(ann, title).getByRole('button', { name: 'Shipping address' }).click()
    await order(ann, title).getByText(SHIP_TO).waitFor()
    await order(ann, title).getByRole('button', { name: 'Mark shipped' }).click()
    await ann.page.getByRole('dialog').getByRole('button', { name: 'Mark shipped' }).click()
    // The dialog has to be gone before the next round, which would otherwise find the old one by
    // the same role and button name.
    await ann.page.getByRole('dialog').waitFor({ state: 'detached' })
  }

  await follow(bob.page, 'My orders')
  await order(bob, 'A blue bowl').getByRole('button', { name: 'It arrived' }).click()
  await bob.page.getByRole('dialog').getByRole('button', { name: 'It arrived' }).click()
  await bob.page.getByText('Released to the seller.').waitFor()
  // The sum covers every payout so far. One share, not two, means that the money for the cracked
  // bowl has not gone to Ann.
  expect(gotFromEscrow(ann.address)).toBe(PAID_OUT)

  await order(bob, 'A cracked bowl').getByRole('button', { name: 'Something is wrong' }).click()
  await follow(bob.page, { 'What went wrong?': 'It leaks.' })
  await bob.page.getByRole('dialog').getByRole('button', { name: 'Something is wrong' }).click()
  await bob.page.getByText('Your refund is signed; it moves when the other side signs too.').waitFor()
  await openApp(ann.page, 'Disputes')
  await ann.page.getByRole('article').filter({ hasText: 'A cracked bowl' }).getByText('It leaks.').waitFor()
  const { verdicts } = network.apps.market
  // Both texts must be in the same output, and the search runs from the newest transaction back.
  // The id it finds is the key for the verdict.
  const cracked = [...network.main.transactions()].findLast(({ outputs }) =>
    outputs.some(
      ({ script }) => Buffer.from(script).includes('A cracked bowl') && Buffer.from(script).includes('morvik-order'),
    ),
  )
  // The test plays the arbiter by setting the verdict directly in the stage's market.
  verdicts.set(cracked?.txid ?? '', 'refund')
  await readOrders(bob)
  await order(bob, 'A cracked bowl').getByText('resolved').waitFor()
  // Ann's sum is the same as before the dispute, so the second payout went to Bob alone.
  expect([gotFromEscrow(ann.address), gotFromEscrow(bob.address)]).toEqual([PAID_OUT, PAID_OUT])
  const cuts = [...network.main.transactions()].flatMap(({ outputs }) => outputs)
  // The house takes its 2 percent, 800,000 satoshis, from the refund as well as from the sale,
  // which makes two cuts.
  expect(
    cuts.filter(({ script, satoshis }) => addressOfP2pkh(script) === HOUSE_ADDRESS && satoshis === TOTAL * 0.02),
  ).toHaveLength(2)

  await order(bob, 'A blue bowl').getByRole('button', { name: 'Leave a review' }).click()
  // The stars are pressed first, then the text is filled in; the review is sent only by the button
  // in the dialog.
  await follow(bob.page, '★ 5', { 'A word about it?': 'Blue, as promised.' })
  await bob.page.getByRole('dialog').getByRole('button', { name: 'Leave a review' }).click()
  await bob.page.getByText('Review left. It shows once the network has it.').waitFor()
  for (const { page } of [ann, bob]) await page.context().close()
})
