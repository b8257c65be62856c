// A first hour in the engines of Firefox and Safari, to find what they refuse or lack and Chromium never shows.
import { join } from 'node:path'
import { expect, inject, onTestFinished, test } from 'vitest'
import { paidTo } from '#engine/payments/on-chain.testing.ts'
import { openNetwork } from '../../network/open.ts'
import { hasFirefox, openFirefox } from './engines/firefox.ts'
import { handOn } from './engines/hand.ts'
import { hasWebKit, openWebKit } from './engines/webkit.ts'

const ENGINES = [
  { name: 'Firefox', isThere: hasFirefox, open: openFirefox, packages: 'firefox-esr and xvfb' },
  { name: 'WebKit', isThere: hasWebKit, open: openWebKit, packages: 'webkit2gtk-driver and xvfb' },
]
/** An engine that hangs must not hold up all tests. */
const LONGEST_MS = 180_000
const PASSWORD = 'tea at 5'
const SHOP = '1BoatSLRHtKNngkdXEeobR76b53LETtpyT'
const SITE = join(import.meta.dirname, 'engines/kettle.html')

// `test.for` makes one test for each engine and hands over the test's context second, which is
// where `skip` comes from.
test.for(ENGINES)(
  'a new user can be paid, pay, publish a site and chat in $name',
  {
    timeout: LONGEST_MS,
    // A driver sometimes never answers when many browsers begin at once.
    retry: 1,
  },
  async ({ name, isThere, open, packages }, { skip }) => {
    if (!isThere) {
      console.log(`Not tried in ${name}: it needs the packages ${packages}.`)
      // This ends the test here, so no network is opened for an engine that isn't installed.
      skip()
    }
    // Each try gets a network of its own. On a shared one, a second payment to the shop would make
    // 50,000,000 and break the exact sum below.
    const network = await openNetwork({ app: inject('app') })
    // Registered before the engine opens, so the network is closed even if that fails.
    onTestFinished(() => network.close())
    const engine = await open()
    const { press, type, see } = handOn(engine)

    await engine.open(network.app)
    await type('Password', PASSWORD)
    await type('Password again', PASSWORD)
    await press('Create wallet')
    await press('I have written these twelve words down somewhere safe')
    await press('Open my wallet')
    await press('Receive')
    // The pattern must fit the whole text: a 1 and then 25 to 34 word characters. The 100,000,000
    // satoshis are the 1 BSV awaited below.
    network.main.pay(await see(/^1\w{25,34}$/), 100_000_000)
    network.main.mine()
    await press('Wallet')
    await press('Resync')
    await see('1 BSV')
    await press('Send')
    await type('Send to', SHOP)
    await type('Amount', '0.25')
    await press('Send 0.25 BSV')
    await press('Send now')
    await press('Details')
    await press('See it on Vetchmoor')
    // 0.25 x 100,000,000 satoshis; the sum is exact, so no fee may be taken out of what the shop
    // gets.
    expect(paidTo(network, SHOP)).toBe(25_000_000)
    // The function is passed uncalled, so that `poll` can call it again until it gives 2.
    await expect.poll(engine.closeTabs).toBe(2)
    await press('Done')

    await press('Apps')
    await press('All apps')
    await press('Sites')
    await press('Put up a site')
    await press('Choose files')
    await engine.choose('body > input[type=file]', SITE)
    await press('Publish')
    await press('Publish')
    await see('Its address')
    await press('close Sites')

    await press('Varnok')
    await type('Message the general chat', 'Good morning')
    await press('Send')
    await see('Good morning')
  },
)
