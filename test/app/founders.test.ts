// The network's books: for whoever holds one of the first numbers, and for nobody else.
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { storeFile } from '../../network/assets.ts'
import { neighbourKey, writeRecord } from '../../network/neighbours.ts'
import { GIFT_ADDRESS, HOUSE_ADDRESS } from '../../network/services/reader/house.ts'
import { unlock } from './app-driver.ts'
import { fund, openWallet, PASSWORD } from './open-wallet.ts'
import { network } from './stage.ts'

const opener = (page: Page) => page.getByRole('button', { name: /^Founders/ })

test('a founder fills the house, collects its gifts and looks at a reported picture; nobody else is let in', async () => {
  const { page } = await openWallet()
  const { address } = await page.evaluate(() => window.quenrix.wallet.identityAddress())
  expect(await opener(page).count()).toBe(0)

  const img = `b://${storeFile(network.main, 'image/png', 'png')}`
  const txid = await writeRecord(network, neighbourKey('Oda'), { p: 'morvik-post', app: 'hexrel', b: 'A gull', img })
  await fetch(`${network.hosts.reader}/api/halls/report`, {
    method: 'POST',
    body: JSON.stringify({ id: txid, why: 'Hateful' }),
  })
  const hangs = async () => (await (await fetch(`${network.hosts.reader}/api/halls/catalog`)).text()).includes(txid)
  expect(await hangs()).toBe(false)
  network.main.pay(GIFT_ADDRESS, 50_000)
  network.numbers.set(address, [1])
  await page.reload()
  await unlock(page, PASSWORD)
  await fund(page, 100_000_000)

  await opener(page).click()
  const books = page
    .getByRole('dialog', { name: 'Founders' })
    .or(page.getByRole('region', { name: 'Founders' }))
    .first()
  await books.getByText('Earned in the last 30 days').waitFor()
  await books.getByRole('tab', { name: 'House' }).click()
  await books.getByLabel('Sats to put into the house').fill('2,000,000')
  await books.getByRole('button', { name: 'Top up for everyone: 0.02 BSV' }).click()
  await books.getByRole('button', { name: 'Yes, send 2,000,000 sats to the house' }).click()
  await books.getByText('Sent 2,000,000 sats').waitFor()
  const toHouse = network.main.lockOf(HOUSE_ADDRESS).join()
  const paid = [...network.main.transactions()]
    .flatMap(({ outputs }) => outputs)
    .filter(({ script }) => script.join() === toHouse)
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
