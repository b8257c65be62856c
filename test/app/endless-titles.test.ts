// The wallet and its apps are one page: what holds up an app's list also holds up the wallet.
import { expect, test } from 'vitest'
import { unixNow } from '#common/clock.ts'
import { inscribe } from '../../network/assets.ts'
import { neighbourKey, writeRecord } from '../../network/neighbours.ts'
import { openApp } from './drive/app-driver.ts'
import { openWallet } from './drive/open-wallet.ts'
import { network } from './drive/stage.ts'

const ADA = neighbourKey('Ada')
const HOLDER = '1BoatSLRHtKNngkdXEeobR76b53LETtpyT'

test("the lists of apps show only the start of a stranger's endless words, which would take seconds to lay out", async () => {
  // One letter, repeated without a space: 5,000 in a row, far above the 1,100 that the check below
  // allows, so a list that showed the title whole would fail.
  const title = 'ب'.repeat(5_000)
  // In seconds, an hour ahead, so that the polls and the market stay open while the loop goes
  // through the apps.
  const closes = unixNow() + 3_600
  // Each key is the name by which the loop opens an app, and its value is the record written just
  // before that.
  const records = {
    Brakewood: { p: 'morvik-post', app: 'snivvit', b: title, board: title },
    Pravel: { p: 'morvik-post', app: 'vote', b: title, poll: { options: ['Yes', 'No'], closes, mode: 'open' } },
    Moskel: { p: 'morvik-assert', type: 'market', payload: { q: title, closes, arbiters: [] } },
    Market: { p: 'morvik-listing', kind: 'good', title, category: title, price: 100, currency: 'USD' },
    'Dwelm List': { p: 'morvik-classified', title, location: title, price: 1, currency: 'USD' },
    ZEZ: { p: 'morvik-assert', type: 'declare', payload: { title } },
    Dravo: { p: 'morvik-edge', subject: 'tea', predicate: 'links-to', object: title },
    'Find apps': { p: 'morvik-app', url: 'https://tea.example', kind: 'app', name: 'Tea', about: title },
    Tazzlevid: {
      p: 'morvik-post',
      app: 'ploove',
      img: inscribe(network.main, HOLDER, { contentType: 'video/webm' }),
      b: title,
    },
    Hexrel: { p: 'morvik-post', app: 'hexrel', board: title, b: 'Tea' },
  }
  const asked = { options: [title], closes, mode: 'open', who: 'board', board: title, org: { name: title } }
  // Written before the vote, which needs the id that this returns.
  const poll = await writeRecord(network, ADA, { p: 'morvik-post', app: 'vote', b: 'Tea?', poll: asked })
  await writeRecord(network, ADA, { p: 'morvik-vote', poll, choice: 0 })
  const { page } = await openWallet()
  for (const [name, record] of Object.entries(records)) {
    await writeRecord(network, ADA, record)
    // Two letters are enough to match, so a title that was cut short is found too.
    const words = (await openApp(page, name)).getByText('بب')
    // `allTextContents` doesn't wait. On an empty list `Math.max()` would be -Infinity, and the
    // check would pass with nothing shown.
    await words.first().waitFor()
    const lengths = (await words.allTextContents()).map(({ length }) => length)
    expect(Math.max(...lengths), name).toBeLessThan(1_100)
  }
  await page.context().close()
})
