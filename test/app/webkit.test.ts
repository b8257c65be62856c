// The first minutes in the engine of Safari: what it refuses or lacks, Chromium never shows.
import { expect, inject, onTestFinished, test } from 'vitest'
import { paidTo } from '#engine/payments/on-chain.testing.ts'
import { openNetwork } from '../../network/open.ts'
import { hasWebKit, openWebKit } from './webkit.ts'

/** It takes four to sixteen seconds; an engine that hangs must not hold up all tests. */
const LONGEST_MS = 120_000
const PASSWORD = 'correct horse battery'
const SHOP = '1BoatSLRHtKNngkdXEeobR76b53LETtpyT'

test('in WebKit a new user is paid, pays, opens an app, and keeps the wallet when a link leads out', {
  timeout: LONGEST_MS,
  // Its driver sometimes never answers when many browsers begin at once.
  retry: 1,
}, async ({ skip }) => {
  if (!hasWebKit) {
    console.log('Not tried in WebKit: it needs the packages webkit2gtk-driver and xvfb.')
    skip()
  }
  const network = await openNetwork({ app: inject('app') })
  onTestFinished(() => network.close())
  const phone = await openWebKit()

  await phone.open(network.app)
  await phone.type('Password', PASSWORD)
  await phone.type('Password again', PASSWORD)
  await phone.press('Create wallet')
  await phone.press('I have written these twelve words down somewhere safe')
  await phone.press('Open my wallet')

  await phone.press('Receive')
  network.main.pay(await phone.read('main code'), 100_000_000)
  network.main.mine()
  await phone.press('Wallet')
  await phone.press('Resync')
  await expect.poll(() => phone.read('[aria-label="Balance"]')).toContain('1 BSV')
  await phone.press('Send')
  await phone.type('Send to', SHOP)
  await phone.type('Amount', '0.25')
  await phone.press('Send 0.25 BSV')
  await phone.press('Send now')
  await phone.press('Details')
  await phone.press('See it on Vetchmoor')
  expect(paidTo(network, SHOP)).toBe(25_000_000)
  await expect.poll(phone.tabs).toBe(2)

  await phone.press('Done')
  await phone.press('Apps')
  await phone.press('All apps')
  await phone.press('Brakewood')
  expect(await phone.read('[aria-label="Brakewood"] :is(h1, h2)')).toBeTruthy()
})
