// Collectibles as their owner uses them: looked at, whoever made them, sent by the hundred, sold, and taken back.
import { setTimeout } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { paidTo } from '#engine/payments/on-chain.testing.ts'
import { inscribe, inscribeMany, makeSigil, makeToken } from '../../network/assets.ts'
import { SAMPLE_PIECES, STRANGE_PIECES } from '../../network/sample-pieces.ts'
import { launchBrowser } from './browser.ts'
import { follow, receiveAddress, unlock } from './drive/app-driver.ts'
import { writeFiles } from './drive/device-files.ts'
import { minersTake, openWallet, PASSWORD, walletFile } from './drive/open-wallet.ts'
import { network } from './drive/stage.ts'

const FRIEND = '1K6LZdwpKT5XkEZo2T2kW197aMXYbYMc4f'
const MB = 1024 * 1024

/**
 * Saves a picture only when the SHOTS variable names a folder. Without it the calls do nothing, so
 * no check may depend on them.
 */
const shot = async (page: Page, name: string) => {
  const folder = process.env.SHOTS
  if (folder) await page.screenshot({ path: `${folder}/${name}.png` })
}

/**
 * Hands the id of every source in the wallet's state to the refresh. Tests call it after they
 * mine, since the list shows only what the wallet has read.
 */
const readAll = (page: Page) =>
  page.evaluate(async () => {
    const { wallet } = window.quenrix
    await wallet.refresh((await wallet.state()).sources.map(({ id }) => id))
  })

/** Opens the full view of what the wallets hold. */
async function openAssets(page: Page): Promise<void> {
  // Returns only once the search field is there, because find and tile work on this view.
  await page.getByRole('tab', { name: /^Assets/ }).click()
  await follow(page, /^Manage: select many/)
  await page.getByRole('searchbox').waitFor()
}

/** On a phone, pages in frames share the app's thread. */
const openPhoneBrowser = () => launchBrowser('--disable-site-isolation-trials')

/**
 * Replaces the whole search text, so an empty string clears the filter and brings the full list
 * back.
 */
const find = (page: Page, text: string) => page.getByRole('searchbox').fill(text)
/** What is wrong with the piece may come before its name. */
const tile = (page: Page, name: string) => page.getByRole('list').getByRole('button', { name }).last()

test('every kind of piece is shown as what it is, and no stranger’s piece stops the list', async () => {
  const phone = await openPhoneBrowser()
  const context = await phone.newContext({ viewport: { width: 412, height: 915 }, reducedMotion: 'reduce' })
  const page = await context.newPage()
  // A plain JSON file on the app's own address gives the page a place to write vault.json before
  // the app itself starts. The next load then finds a wallet to unlock.
  await page.goto(`${network.app}hosts.json`)
  await writeFiles(page, { 'vault.json': (await walletFile()).text })
  await page.goto(network.app)
  await unlock(page, PASSWORD)
  const address = await receiveAddress(page)
  inscribeMany(network.main, address, [...SAMPLE_PIECES, ...STRANGE_PIECES])
  // Only the first four bytes look like a model; the other 41,943,040 are zeros. The piece is
  // listed like the rest, but its dialog has to end with a message that the model could not be
  // read.
  inscribe(network.main, address, {
    contentType: 'model/gltf-binary',
    body: Buffer.concat([Buffer.from('glTF'), new Uint8Array(40 * MB)]),
    map: { name: 'A model of 40 MB' },
  })
  makeToken(network.main, address, { sym: 'GOLD' })
  makeSigil(network.main, address, { metadata: { name: 'Egg 4', number: 4 }, collectionId: '5e'.repeat(32) })
  network.main.mine()
  await readAll(page)
  await openAssets(page)

  // The token and the sigil are not among these names. They are in the wallet while the list is
  // searched, but no tile is awaited for them.
  const names = [...SAMPLE_PIECES, ...STRANGE_PIECES].map(({ map }) => map.name)
  for (const name of [...names, 'A model of 40 MB']) {
    await find(page, name)
    await tile(page, name).waitFor()
  }
  await find(page, '')
  await shot(page, 'pieces')

  // The dialog carries the piece's name, so open and close must get the same one. Close it before
  // the next search, which types into the page behind it.
  const open = async (name: string) => {
    await find(page, name)
    await tile(page, name).click()
    return page.getByRole('dialog', { name })
  }
  const close = (name: string) => page.getByRole('dialog', { name }).getByRole('button', { name: 'Close' }).click()
  const run = page.getByRole('button', { name: 'Run the page' })
  // Pairs a piece's name with a selector that has to turn up inside its dialog.
  for (const [name, shows] of [
    ['Tide Owl #212', 'model-viewer'],
    // A stranger's page is a picture until somebody runs it.
    ['Orbits #7', 'img[alt="Orbits #7"]'],
    ['Cut stone', 'model-viewer'],
    ['Broken picture', 'model-viewer'],
  ] as const) {
    const dialog = await open(name)
    await dialog.locator(shows).waitFor()
    // Each run of characters other than letters, digits and underscores becomes one hyphen: "Tide
    // Owl #212" is saved as piece-Tide-Owl-212.
    await shot(page, `piece-${name.replace(/\W+/g, '-')}`)
    await close(name)
  }
  const large = await open('A model of 40 MB')
  await large.getByText('The model could not be read.').waitFor()
  await shot(page, 'piece-large')
  await close('A model of 40 MB')

  await open('A page that pries')
  await run.click()
  // Reads the first pre element of every frame, since the piece runs in a frame of its own. A
  // frame that has none, or that goes away during the reading, counts as empty text instead of
  // failing the test.
  const said = () =>
    Promise.all(
      page
        .frames()
        .map((frame) => frame.evaluate(() => document.querySelector('pre')?.textContent ?? '').catch(() => '')),
    )
  // Waits until the piece has reported on the wallet. Before that, the next check would pass
  // merely because nothing had been written yet.
  await expect.poll(async () => (await said()).find((text) => text.includes('wallet: '))).toBeTruthy()
  expect((await said()).join()).not.toContain('GOT IT')
  await close('A page that pries')

  await find(page, '')
  await page.setViewportSize({ width: 1280, height: 800 })
  await shot(page, 'pieces-wide')

  // Opening this piece does no harm. Running it freezes the app, which its user can then only close.
  await open('A page that never ends')
  // The click must not wait for what it sets off, because the page's thread does not come back
  // from it.
  await run.click({ noWaitAfter: true })
  // A page that still runs answers false at once. If no answer comes within two seconds, the timer
  // wins with true, and the page counts as frozen.
  const isStuck = () => Promise.race([page.evaluate(() => false), setTimeout(2_000, true)])
  await expect.poll(isStuck).toBe(true)
  await page.close()
  // The new page is in the same context and so keeps the stored data of the closed one. The
  // warning below depends on what was stored before the freeze.
  const again = await context.newPage()
  await again.goto(network.app)
  await unlock(again, PASSWORD)
  await openAssets(again)
  await find(again, 'A page that never ends')
  await tile(again, 'A page that never ends').click()
  await again.getByText('Quenrix stopped while this page was running, and that may happen again.').waitFor()
  await phone.close()
})

test('251 pieces are sent in two transactions, and if the second fails, the user reads which piece has stayed', async () => {
  const { page } = await openWallet()
  const address = await receiveAddress(page)
  // Gives the wallet 1,000,000 satoshis for fees and 251 pieces, inscribed in two parts of 130 and
  // 121. The kind begins each name, so a search for it finds just this batch.
  const receive = async (kind: string) => {
    network.main.pay(address, 1_000_000)
    const pieces = Array.from({ length: 251 }, (_, n) => ({ map: { name: `${kind} ${n}` } }))
    for (const part of [pieces.slice(0, 130), pieces.slice(130)]) inscribeMany(network.main, address, part)
    network.main.mine()
    await readAll(page)
  }
  // Filters first, because "Pick all shown" takes what the search leaves: 251 pieces, even when
  // the wallet holds others. "Send 251" is pressed three times, once to leave the picking and
  // twice after the address is filled in.
  const sendAll = async (kind: string) => {
    await find(page, kind)
    await follow(page, 'Select many', 'Pick all shown (251)', 'Send 251')
    await page.getByText('250 to a transaction: 2 transactions.').waitFor()
    await page.getByLabel('To this address').fill(FRIEND)
    await follow(page, 'Send 251', 'Send 251')
  }
  await receive('Owl')
  await openAssets(page)
  await sendAll('Owl')
  const dialog = page.getByRole('dialog')
  await dialog.getByText(/^Sent 251 in 2 transactions, network fee [\d,]+ sats\.$/).waitFor()
  await shot(page, 'sent-251')
  // Each piece carries one satoshi, so the sum paid to this address is also the number of pieces
  // that arrived.
  expect(paidTo(network, FRIEND)).toBe(251)
  // Leaves the picking mode, so that the second round can start from "Select many" again.
  await follow(page, 'Done', 'Done picking')

  await receive('Hare')
  // The fees are set aside first, so the third payment is the second of pieces.
  let payments = 0
  // Counts from here, after the first batch has gone. Request 1 sets the fees aside, request 2
  // carries 250 pieces, and request 3 carries the last one and is refused.
  await page.route(/\/arc\/v1\/tx$/, async (route) => {
    if (++payments === 3) {
      const refused = { refuse: { status: 400 } }
      // Every service named here has to refuse. If one still accepted the transaction, the last
      // piece would leave after all. The explorer refuses only under /tx/, so its other answers go
      // on.
      for (const name of ['arc', 'reader', 'fallback-reader']) network.fault(name, refused)
      network.fault('explorer', { ...refused, only: '/tx/' })
    }
    await route.continue()
  })
  await sendAll('Hare')
  await dialog.getByText(/^Sent 250 in 1 transaction,/).waitFor()
  await dialog.getByText(/The rest are still yours; pick them and send again\.$/).waitFor()
  await dialog.getByText('1 did not leave').waitFor()
  await dialog.getByText(/^Hare \d+$/).waitFor()
  await shot(page, 'sent-250')
  // The sum still includes the first batch: 251 owls and 250 hares make 501.
  expect(paidTo(network, FRIEND)).toBe(251 + 250)
  for (const name of ['arc', 'reader', 'fallback-reader', 'explorer']) network.fault(name, null)
  await page.context().close()
})

test('a piece that was listed while the app was killed can be taken back', async () => {
  const { page } = await openWallet()
  const address = await receiveAddress(page)
  network.main.pay(address, 1_000_000)
  inscribe(network.main, address, { map: { name: 'Owl' } })
  network.main.mine()
  await readAll(page)
  await openAssets(page)
  await follow(page, 'Select many', 'Pick all shown (1)', 'List 1 for sale')
  await page.getByLabel('Price each, in satoshis').fill('5000')
  // Starts listening before the press, so that a quick broadcast is not missed.
  const taken = minersTake(page)
  await follow(page, 'List 1')
  await taken
  // Closes the page as soon as the miners have the listing, without waiting for the app to say
  // that it is done.
  await page.close()

  const again = await page.context().newPage()
  await again.goto(network.app)
  await unlock(again, PASSWORD)
  network.main.mine()
  await readAll(again)
  // The listing did go on chain: the piece is no longer among those that the wallet holds.
  expect(await again.evaluate(async () => (await window.quenrix.wallet.state()).ordinals.length)).toBe(0)
  const moved = await again.evaluate(async () => {
    // The locks come from the record that the closed page left in local storage, which the new
    // page shares. Without that record there would be no lock to hand over, and the piece could
    // not be taken back.
    const listed: { lock: string }[] = JSON.parse(localStorage.getItem('quenrix.listings.v1') ?? '[]')
    return (await window.quenrix.wallet.unlistOrdinals(listed.map(({ lock }) => lock))).moved
  })
  expect(moved).toBe(1)
  // The return is a transaction too, so it is mined and read before the list is opened.
  network.main.mine()
  await readAll(again)
  await openAssets(again)
  await tile(again, 'Owl').waitFor()
  await again.context().close()
})
