// The network's books, which open for holders of the first numbers and for nobody else.
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { storeFile } from '../../network/assets.ts'
import { neighbourKey, writeRecord } from '../../network/neighbours.ts'
import { GIFT_ADDRESS, HOUSE_ADDRESS } from '../../network/services/reader/house.ts'
import { housePayees } from '../../network/services/reader/names/names.ts'
import { openApp, unlock } from './drive/app-driver.ts'
import { fund, openWallet, PASSWORD } from './drive/open-wallet.ts'
import { network } from './drive/stage.ts'

/**
 * Drives the founders' books in browser pages and checks both what they show and what reached the
 * chain of the test network. A wallet becomes a founder's when its identity address gets a number
 * in network.numbers; the page is then reloaded and unlocked before the books are opened. The
 * network is shared by the tests, so the later two clear the numbers first and take theirs through
 * founder and openMoney.
 */
const opener = (page: Page) => page.getByRole('button', { name: /^Founders/ })

test('only a founder can top up the house, collect its gifts and put a reported picture up again', async () => {
  const { page } = await openWallet()
  const { address } = await page.evaluate(() => window.quenrix.wallet.identityAddress())
  // The wallet has no number yet, so there must be no button to the books.
  expect(await opener(page).count()).toBe(0)

  const img = `b://${storeFile(network.main, 'image/png', 'png')}`
  const txid = await writeRecord(network, neighbourKey('Oda'), { p: 'morvik-post', app: 'hexrel', b: 'A gull', img })
  await fetch(`${network.hosts.reader}/api/halls/report`, {
    method: 'POST',
    body: JSON.stringify({ id: txid, why: 'Hateful' }),
  })
  // Asks the reader's public catalog, not the founder's page, so it tells what everybody gets to
  // see.
  const hangs = async () => (await (await fetch(`${network.hosts.reader}/api/halls/catalog`)).text()).includes(txid)
  // One report is enough to keep the picture out. Checked here so that the same question at the
  // end shows the founder's doing.
  expect(await hangs()).toBe(false)
  // One coin of 50,000 sats. Collecting it below must bring 49,900 to 49,999, so at most 100 sats
  // may be lost on the way.
  network.main.pay(GIFT_ADDRESS, 50_000)
  network.numbers.set(address, [1])
  await page.reload()
  await unlock(page, PASSWORD)
  await fund(page, 100_000_000)

  await opener(page).click()
  // The books may show as a dialog or as a region; either will do.
  const books = page
    .getByRole('dialog', { name: 'Founders' })
    .or(page.getByRole('region', { name: 'Founders' }))
    .first()
  await books.getByText('Earned in the last 30 days').waitFor()
  await books.getByRole('tab', { name: 'House' }).click()
  await books.getByLabel('Sats to put into the house').fill('2,000,000')
  await books.getByRole('button', { name: 'Top up for everyone: 0.02 BSV' }).click()
  // Use a key: a second tap right after the first would be taken for half of a double tap.
  await books.getByRole('button', { name: 'Yes, send 2,000,000 sats to the house' }).press('Enter')
  await books.getByText('Sent 2,000,000 sats').waitFor()
  // Scripts are lists, which are equal only to themselves, so both sides are joined into strings
  // to compare them.
  const toHouse = network.main.lockOf(HOUSE_ADDRESS).join()
  const paid = [...network.main.transactions()]
    .flatMap(({ outputs }) => outputs)
    .filter(({ script }) => script.join() === toHouse)
  // Looks for the exact amount among all outputs to the house, so other payments to it do no harm.
  expect(paid.map(({ satoshis }) => satoshis)).toContain(2_000_000)
  await books.getByRole('button', { name: 'Collect', exact: true }).click()
  await books.getByText(/^Collected\. Gifts: 49,9\d\d sats from 1 coin\.$/).waitFor()

  await books.getByRole('tab', { name: 'Halls' }).click()
  await books.getByText('Reported once').waitFor()
  await books.getByRole('button', { name: 'Put it up' }).click()
  await books.getByText('Put up by a founder').waitFor()
  expect(await hangs()).toBe(true)
  await page.context().close()
})

/** Somebody who holds one of the first numbers and has not opened the books yet. */
async function founder(number: number) {
  const { page } = await openWallet()
  const { address } = await page.evaluate(() => window.quenrix.wallet.identityAddress())
  // The number belongs to the identity address, so the wallet has to be made first.
  network.numbers.set(address, [number])
  await page.reload()
  await unlock(page, PASSWORD)
  return { page, address }
}

/**
 * Needs an unlocked page whose wallet holds a number; otherwise there is no button to press and
 * the click waits in vain.
 */
async function openMoney(page: Page) {
  await opener(page).click()
  const books = page.getByRole('region', { name: 'Founders' }).first()
  await books.getByRole('tab', { name: 'Money' }).click()
  return books
}

// Ann writes down an income of $120.00, Bob confirms it and owes her half, $60.00. His payment
// goes out, but the reader refuses to record it. After a reload he must be able to record that
// same payment without sending another.
test('two founders halve what came in, and the one who owes pays only once, even if the reader fails', async () => {
  network.numbers.clear()
  const ann = await founder(1)
  const bob = await founder(2)
  await fund(bob.page, 1_000_000_000)
  const first = await openMoney(ann.page)
  await first.getByRole('button', { name: 'Write down what Zorta brought in' }).click()
  // The comma is typed on purpose: 120,00 has to count as 120.00, as the debt of $60.00 below
  // shows.
  await first.getByLabel('How much did Zorta bring in?', { exact: true }).fill('120,00')
  await first.getByRole('button', { name: 'Write it down', exact: true }).click()
  await first.getByText('Waiting for #2 to say that is right.', { exact: true }).waitFor()

  let second = await openMoney(bob.page)
  await second.getByRole('button', { name: 'That is right' }).click()
  await second.getByRole('heading', { name: 'You owe #1 $60.00.' }).waitFor()
  await second.getByRole('button', { name: 'Pay #1' }).click()
  expect(await second.getByLabel('How much?', { exact: true }).inputValue()).toBe('60.00')
  // Refuses just one request to record a move, so the second try, after the reload, gets through.
  network.fault('reader', { only: '/admin/founders/move', refuse: { status: 503 }, times: 1 })
  await second.getByRole('button', { name: 'Pay #1' }).click()
  // 240,000,000 sats are 2.4 BSV, so $60.00 here means a rate of $25 for one BSV.
  await second.getByRole('button', { name: /^Yes, send 240,000,000 sats/ }).press('Enter')
  await second.getByText(/and not written down yet/).waitFor()

  // The reload drops whatever the page held in memory; the payment that was not recorded must
  // still be offered afterwards.
  await bob.page.reload()
  await unlock(bob.page, PASSWORD)
  second = await openMoney(bob.page)
  await second.getByRole('button', { name: 'Write it down', exact: true }).first().click()
  await second.getByText('Counted: seen on chain.').waitFor()
  await second.getByRole('heading', { name: "You're even." }).waitFor()
  const lock = network.main.lockOf(ann.address).join()
  const paid = [...network.main.transactions()].flatMap(({ outputs }) =>
    outputs.filter(({ script, satoshis }) => satoshis === 240_000_000 && script.join() === lock),
  )
  // Exactly one output of this amount to Ann: recording it later must not have paid her again.
  expect(paid).toHaveLength(1)
  // Ann's page has been open since before the payment, so she asks for the new numbers.
  await first.getByRole('button', { name: 'Read the numbers again' }).click()
  await first.getByRole('heading', { name: "You're even." }).waitFor()
  for (const { page } of [ann, bob]) await page.context().close()
})

test("the founders' money page counts every satoshi that people pay in the apps", async () => {
  network.numbers.clear()
  const one = await founder(1)
  const two = await founder(2)
  const { page: cy } = await openWallet()
  await fund(cy, 100_000_000)
  // Taken after the funding, so that only what the app causes is counted.
  const before = new Set(network.main.transactions())
  const clicker = await openApp(cy, 'Clicker')
  await clicker.getByRole('textbox', { name: 'Your word' }).fill('heron')
  await clicker.getByRole('button', { name: '+100', exact: true }).click()
  await clicker.getByText(/^100 on the chain/).waitFor()
  const { house } = housePayees(network).network
  // The three places where the money may land: both founders and the house.
  const locks = new Set([one.address, two.address, house].map((address) => network.main.lockOf(address).join()))
  // Adds up the new outputs to these three and leaves out the rest, such as change that goes back
  // to the payer.
  const paid = [...network.main.transactions()]
    .filter((tx) => !before.has(tx))
    .flatMap(({ outputs }) => outputs)
    .reduce((sum, { script, satoshis }) => (locks.has(script.join()) ? sum + satoshis : sum), 0)
  // Also keeps the last check honest: a sum of 0 would be found in almost any text with numbers.
  expect(paid).toBeGreaterThan(100)
  const books = await openMoney(one.page)
  // The label holds only the word, so its parent is read to get the amount beside it.
  const today = books.getByText('Today', { exact: true }).locator('..')
  expect(await today.innerText()).toContain(paid.toLocaleString('en-US'))
  for (const page of [one.page, two.page, cy]) await page.context().close()
})
