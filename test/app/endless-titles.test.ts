// The wallet and its apps are one page: what holds up an app's list also holds up the wallet.
import { expect, test } from 'vitest'
import { unixNow } from '#common/clock.ts'
import { neighbourKey, writeRecord } from '../../network/neighbours.ts'
import { openApp } from './drive/app-driver.ts'
import { openWallet } from './drive/open-wallet.ts'
import { network } from './drive/stage.ts'

test("the lists of apps show only the start of a stranger's endless words, which would take seconds to lay out", async () => {
  const title = 'ب'.repeat(5_000)
  const closes = unixNow() + 3_600
  const records = {
    Brakewood: { p: 'morvik-post', app: 'snivvit', b: title, board: title },
    Pravel: { p: 'morvik-post', app: 'vote', b: title, poll: { options: ['Yes', 'No'], closes, mode: 'open' } },
    Moskel: { p: 'morvik-assert', type: 'market', payload: { q: title, closes, arbiters: [] } },
    Market: { p: 'morvik-listing', kind: 'good', title, category: title, price: 100, currency: 'USD' },
    'Dwelm List': { p: 'morvik-classified', title, location: title, price: 1, currency: 'USD' },
  }
  const { page } = await openWallet()
  for (const [name, record] of Object.entries(records)) {
    await writeRecord(network, neighbourKey('Ada'), record)
    const words = (await openApp(page, name)).getByText('بب')
    await words.first().waitFor()
    const lengths = (await words.allTextContents()).map(({ length }) => length)
    expect(Math.max(...lengths), name).toBeLessThan(1_100)
  }
  await page.context().close()
})
