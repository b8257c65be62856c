// Leads a city through its whole life in Node.js, and plays it again from its saves in Chromium. The rules have to do
// the same in both.
import { runInThisContext } from 'node:vm'
import { expect, test } from 'vitest'
import { builtAlone } from '../../scripts/script-text.ts'
import type { live as Live, relive as Relive } from '../../src/apps/city/sim/lifetime.testing.ts'
import { openBrowser } from './browser.ts'

declare const plainScript: { live: typeof Live; relive: typeof Relive }

const EVERY_KIND = [
  ...['Blizzard', 'Earthquake', 'Flood', 'Heat', 'Tornado', 'Wildfire', 'army', 'budget', 'build', 'charter', 'era'],
  ...['festival', 'fire', 'funds', 'landmark', 'milestone', 'plant', 'protest', 'raid', 'raided', 'reward', 'riot'],
  'shortage',
]

test('200 years of a city come out the same in Node.js and in Chromium', async () => {
  const script = await builtAlone('src/apps/city/sim/lifetime.testing.ts')
  const { live }: typeof plainScript = runInThisContext(`${script}; plainScript`)
  const { saves, news, snapshot } = live(200)
  expect(news).toEqual(EVERY_KIND)
  expect(JSON.parse(snapshot)).toMatchObject({ era: 3, rules: 'vivevizu-2' })
  expect(saves.at(-1)).toMatchObject({ to: 9_600, hash: '7632c2f7' })

  const browser = await openBrowser()
  const page = await browser.newPage()
  await page.addScriptTag({ content: script })
  expect(await page.evaluate((from) => plainScript.relive(from), saves)).toBe(snapshot)
  await browser.close()
})
