// Every screen on a small phone: nothing in it stops a screen reader's user, and nothing is cut off.
import { expect, test } from 'vitest'
import { inscribe, makeSigil, makeToken } from '../../network/assets.ts'
import { timeForEach } from './browser.ts'
import {
  addWalletByPhrase,
  coinAddress,
  confirmPhrase,
  createWallet,
  failToUnlock,
  follow,
  goHome,
  lock,
  receiveAddress,
  type Step,
} from './drive/app-driver.ts'
import { faultsOf } from './drive/faults.ts'
import { browser, network } from './drive/stage.ts'

const PASSWORD = 'correct horse battery'
const OLD = 'abandon abandon abandon abandon abandon abandon abandon abandon abandon abandon abandon about'
const FRIEND = '1K6LZdwpKT5XkEZo2T2kW197aMXYbYMc4f'

const each = (ways: readonly Step[], ...before: Step[]): Step[][] => ways.map((way) => [...before, way])

const FIRST_START: Step[][] = [
  ['New wallet'],
  ...each(['Recovery phrase', 'Quenrix backup file', 'Yours backup file', 'Twetch wallet'], 'I already have one'),
]

/** The steps to each screen, from the wallet's home. */
const SCREENS: Step[][] = [
  [],
  ['Activity'],
  ['Activity', 'All activity →'],
  ['Send', { 'Send to': FRIEND, Amount: '1,5' }],
  ['Send', { 'Send to': 'somebody@friends.example', Amount: '900' }],
  ['Send', { 'Send to': 'mipcBbFg9gMiCh81Kj8tqqdgoZub1ZJRfn' }],
  ['Receive', 'Details', 'Receive into an older wallet instead'],
  ['Activity', 'All activity →', /^Received/],
  [/more(, empty)?$/],
  ['Apps'],
  ['Apps', 'All apps'],
  ['Apps', 'All apps', 'Browser'],
  ['Apps', 'open apps, 1'],
  ...each(
    ['Launch a token', 'Buy tokens', 'Send tokens', 'Sell back for BSV', 'Sell tokens', 'Pay for indexing'],
    'Manage tokens →',
  ),
  ...each(
    [
      'Connected applications',
      'Network and privacy',
      'Display and starting up',
      'Move this wallet to another device',
      'Support the house',
    ],
    'Settings',
  ),
  ['Settings', 'Advanced settings', 'Run diagnostics'],
  ['Settings', 'Back up', { 'Your Quenrix password': PASSWORD }, 'Show the recovery phrase'],
  ['Settings', 'Add a wallet'],
  ...each(
    ['Yours backup', 'Twetch wallet', 'Backup file', 'Private key', 'Watch an address', 'Create new'],
    'Settings',
    'Add a wallet',
  ),
  [/switch wallets$/, 'Manage Savings of the old telephone', 'Rename'],
  [/switch wallets$/, 'Manage Savings of the old telephone', 'Remove'],
  [/switch wallets$/, /^Posting pocket/],
  [/^Edit your profile/],
  ...each(['.vyk domains', '$handle', 'boards'], /^Edit your profile/, '$handle, paymail & domains'),
  ...each(['Receive', 'Send', '⇄ Swap', '$ Buy'], /^Bitcoin SV/),
  ...each(['Receive', 'Send', '⇄ Swap', '$ Buy'], /^Solana/),
  ...each(['Receive', 'Send', '⇄ Swap'], /more(, empty)?$/, /^MNEE/),
  ...each(['Receive', 'Send', '⇄ Swap'], /^\$GOLD/),
]

test('no screen has a serious fault for screen readers, or is wider than 360 px', timeForEach(SCREENS), async () => {
  const context = await browser.newContext({ viewport: { width: 360, height: 740 }, reducedMotion: 'reduce' })
  const page = await context.newPage()
  // Says yes to the browser's own question before a wallet is removed.
  page.on('dialog', (question) => question.accept())
  const faults: Record<string, string[]> = {}
  const look = async (name: string) => {
    const found = await faultsOf(page)
    if (found.length > 0) faults[name] = found
  }

  await page.goto(network.app)
  for (const way of FIRST_START) {
    await follow(page, ...way)
    await look(way.join(' / '))
  }
  await follow(page, 'New wallet')
  await createWallet(page, PASSWORD)
  const address = await receiveAddress(page)
  network.main.pay(address, 123_456_789)
  inscribe(network.main, address)
  makeSigil(network.main, address)
  makeToken(network.main, address)
  network.main.mine()
  network.chains.coins.sol.pay(await coinAddress(page, 'Solana'), 2_000_000_000n)
  await addWalletByPhrase(page, OLD, 'Savings of the old telephone')
  await page.evaluate(() => window.quenrix.wallet.voidPocket())
  await page.getByRole('button', { name: 'Resync' }).click()

  for (const way of SCREENS) {
    await goHome(page)
    await follow(page, ...way)
    await look(way.map((step) => (step instanceof RegExp ? step.source : JSON.stringify(step))).join(' '))
  }
  await goHome(page)
  await follow(page, 'Settings', 'Advanced settings', 'Create another identity')
  await page.getByRole('dialog', { name: 'Your recovery phrase' }).waitFor()
  await look('the words of a new wallet')
  await confirmPhrase(page)
  await goHome(page)
  await lock(page)
  await look('locked')
  for (const wrong of ['wrong password 1', 'wrong password 2']) await failToUnlock(page, wrong)
  await follow(page, 'I cannot get in')
  await look('no way in')
  expect(faults).toEqual({})
  await context.close()
})
