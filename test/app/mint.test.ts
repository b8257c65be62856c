// A folder of pictures becomes a collection, and a second wallet mints from it. What is paid arrives, and nothing more
// is paid.
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { fromBase64 } from '#common/bytes.ts'
import { follow, openApp, unlock } from './drive/app-driver.ts'
import { openWallet, PASSWORD } from './drive/open-wallet.ts'
import { network } from './drive/stage.ts'

/** Pictures of one pixel. */
const [RED, BLUE] = ['DElEQVR4nGM4uekrAAS4AnF3P29F', 'DElEQVR4nGOojT4CAAL1AZ0tUqUW'].map((pixel) =>
  fromBase64(`iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAIAAACQd1PeAAAA${pixel}AAAAAElFTkSuQmCC`),
)
const PICTURES = { '01_Sky/night#3.png': BLUE, '01_Sky/dusk.png': RED, '02_Body/rose.png': RED }

async function layers(): Promise<string> {
  const folder = join(await mkdtemp(join(tmpdir(), 'quenrix-')), 'Tide_Ducks')
  for (const [name, bytes] of Object.entries(PICTURES)) {
    await mkdir(dirname(join(folder, name)), { recursive: true })
    await writeFile(join(folder, name), bytes ?? '')
  }
  return folder
}

const spendable = (page: Page) =>
  page.evaluate(async () => {
    const { wallet } = window.quenrix
    const { sources } = await wallet.state()
    const { totalSatoshis, ordinals } = await wallet.refresh(sources.map(({ id }) => id))
    return { satoshis: totalSatoshis, pieces: ordinals.map(({ name }) => name) }
  })

test('a mint arrives even if the app is closed after the payment, and nobody pays for a sold-out collection', async () => {
  const [{ page: maker }, { page: buyer }] = await Promise.all([openWallet(), openWallet()])
  const { address } = await buyer.evaluate(() => window.quenrix.wallet.identityAddress())
  network.main.pay(address, 50_000_000)
  network.main.mine()
  await spendable(buyer)

  await openApp(maker, 'Mint')
  await follow(maker, 'Create')
  const choosing = maker.waitForEvent('filechooser')
  await follow(maker, 'Drop the folder here, or choose it')
  const folder = await layers()
  await (await choosing).setFiles(folder)
  await maker.getByText('2 layers, 3 pictures, 1×1').waitFor()
  await rm(dirname(folder), { recursive: true })
  await follow(maker, { Supply: '1', 'Price (BSV)': '0.01' }, 'Make it and publish')
  await maker.getByText('0 / 1 minted').waitFor()

  // The network does not see the payment yet, and the app is closed in the meantime.
  network.apps.collections.lag = Number.POSITIVE_INFINITY
  await openApp(buyer, 'Mint')
  await follow(buyer, /Tide Ducks/, 'Mint a random one')
  await buyer.getByText(/^Waiting for the network…/).waitFor()
  await buyer.reload()
  network.apps.collections.lag = 0
  await unlock(buyer, PASSWORD)
  await openApp(buyer, 'Mint')
  await buyer.getByText('A mint you paid for earlier is finished: it is in your wallet.').waitFor()
  network.main.mine()
  const held = await spendable(buyer)
  expect(held.pieces).toEqual(['Tide Ducks #1'])
  expect(50_000_000 - held.satoshis).toBeGreaterThanOrEqual(1_000_000)
  expect(50_000_000 - held.satoshis).toBeLessThan(1_001_000)

  // The maker's page does not know yet that the piece is sold.
  await follow(maker, 'Mint a random one')
  await maker.getByText('Sold out. Its pieces may be on the market.').waitFor()
  await maker.getByText('Minted out.').waitFor()
  network.main.mine()
  // The first money also pays a few satoshis for the wallet's own mailbox, once the network has answered.
  const earned = (await spendable(maker)).satoshis
  expect(900_000 - earned).toBeLessThan(100)
  expect(earned).toBeLessThanOrEqual(900_000)
  for (const page of [maker, buyer]) await page.context().close()
})
