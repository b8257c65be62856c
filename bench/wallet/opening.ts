// The first two screens of every day, on a processor slowed down four times: a wallet that was paid thousands of times.
import type { Browser, Page } from 'playwright-core'
import { lendCurveToLibrary } from '#chain/keys/library-backend.ts'
import { hosts, setHosts } from '#common/hosts.ts'
import { MasterWallet } from '#engine/master-wallet.ts'
import { seal } from '#facade/vault/sealing/seal.ts'
import { trimSnapshot } from '#facade/vault/trim.ts'
import type { Network } from '../../network/open.ts'
import { calmest, type Figure } from '../measure.ts'
import { withAppOpen } from '../page/with-app-open.ts'
import { PASSWORD, SLOWED_DOWN, unlocking } from './slow-phone.ts'

const PAYMENTS = 5_020
const PAYMENTS_PER_BLOCK = 50

/** Pays one address again and again, as a shop is paid; returns the wallet's file. */
async function paidWallet(network: Network): Promise<string> {
  lendCurveToLibrary()
  // A copy, so that the old hosts can be put back once the wallet is built against the test
  // network.
  const before = { ...hosts }
  setHosts(network.hosts)
  const wallet = new MasterWallet(null)
  await wallet.createNativeWallet('Shop')
  const { address } = await wallet.receiveAddress()
  for (let n = 0; n < PAYMENTS; n++) {
    network.main.pay(address, 10_000 + n)
    // Mines after payments 0, 50, 100 and so on up to 5,000. The last 19 payments wait for the
    // call after the loop.
    if (n % PAYMENTS_PER_BLOCK === 0) network.main.mine()
  }
  network.main.mine()
  await wallet.refresh()
  await wallet.settled()
  // A wallet that missed payments would open faster and make the figure look better than it is, so
  // the run stops here.
  if (wallet.utxos.length !== PAYMENTS) throw new Error(`The wallet found ${wallet.utxos.length} payments.`)
  wallet.snapshot()
  const file = await seal(trimSnapshot(wallet.export()), PASSWORD)
  wallet.close()
  setHosts(before)
  return JSON.stringify(file)
}

/** Milliseconds from loading the page to the picture in which a password can be typed. */
async function showingTheLock(page: Page): Promise<number> {
  await page.reload()
  await page.getByLabel('Password', { exact: true }).waitFor()
  return page.evaluate(async () => {
    // The browser counts this time from the start of the page load, so the waiting above adds
    // nothing to it. The entry can arrive later than the password field, hence the look once a
    // frame.
    const painted = () => performance.getEntriesByName('first-contentful-paint')[0]?.startTime
    while (painted() === undefined) await new Promise(requestAnimationFrame)
    return painted() ?? 0
  })
}

async function measureIn(browser: Browser, network: Network): Promise<Figure[]> {
  const context = await browser.newContext({ viewport: { width: 412, height: 915 }, reducedMotion: 'reduce' })
  const page = await context.newPage()
  await page.goto(network.app)
  await page.getByLabel('Password again', { exact: true }).waitFor()
  await page.evaluate((text) => window.quenrix.vault.importFile(text), await paidWallet(network))
  const devtools = await context.newCDPSession(page)
  // Set only after the import, which thus runs at full speed.
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWED_DOWN })
  const lock = await calmest(() => showingTheLock(page))
  // A wrong password costs the making of the key and ends in a refusal. Taking that off leaves the
  // opening itself: 1,300 - 900 = 400 ms, for example. Noise could push the difference below zero,
  // so it is cut off there.
  const key = await calmest(() => unlocking(page, 'not the password'))
  const open = await calmest(() => unlocking(page, PASSWORD))
  return [
    { what: 'the lock screen shows in', value: lock, atMost: 1_000, unit: 'ms' },
    { what: 'the balance shows after its key is made in', value: Math.max(0, open - key), atMost: 500, unit: 'ms' },
  ]
}

export const openingAPaidWallet = {
  name: `a wallet of ${PAYMENTS} payments opens on a slow phone`,
  measure: () => withAppOpen(measureIn),
}
