// An answer that streams in at the end of a long conversation, in the built app, on a processor slowed down four times:
// how long the page stands still.
import type { Browser, Page } from 'playwright-core'
import type { Network } from '../../network/open.ts'
import { createWallet, openApp } from '../../test/app/drive/app-driver.ts'
import { calmest, type Figure } from '../measure.ts'
import { heldWhile } from '../page/frames.ts'
import { withAppOpen } from '../page/with-app-open.ts'
import { PASSWORD, SLOWED_DOWN } from '../wallet/slow-phone.ts'

const TURNS = 60
const WORDS_PER_SECOND = 200
/** So many that the answer is still streaming when it is stopped, even on a slow machine. */
const WORDS = 6_000
const WATCHED_MS = 3_000

const PARAGRAPH = 'The **tide** turns at four [1], and `the lamp` is lit by whoever was *last home*. '.repeat(4)
const LONG = `## The harbour\n\n${PARAGRAPH}\n\n1. Oil\n2. Rope\n3. Matches\n\n${PARAGRAPH}\n\n| what | who |\n|---|---|\n| lamp | Juno |\n| rope | Milo |`

const page1 = { kind: '', title: 'Tides', subject: 'tides', text: '' }

/** Stores a long conversation, sealed as the app does it. */
const prepare = (page: Page): Promise<void> =>
  page.evaluate(
    async ({ turns, a }) => {
      const { wallet } = window.quenrix
      const { address } = await wallet.identityAddress()
      const said = Array.from({ length: turns }, (_, n) => ({ q: `Question ${n}?`, a, cost: 0 }))
      const box = await wallet.oramelSeal(JSON.stringify([{ id: 'long', title: 'The harbour', t: Date.now(), said }]))
      localStorage.setItem(`quenrix.oramel.chats.${address}`, `sealed:${box}`)
    },
    { turns: TURNS, a: LONG },
  )

/** The longest work in one piece while words arrive, in milliseconds. */
async function longestStop(page: Page): Promise<number> {
  const app = page.getByRole('region', { name: 'Oramel', exact: true })
  await app.getByRole('textbox', { name: 'Ask Oramel…' }).fill('And then?')
  await app.getByRole('button', { name: 'Ask', exact: true }).click()
  await app.getByRole('log').getByText('begins here').last().waitFor()
  const longest = await heldWhile(page, () => page.waitForTimeout(WATCHED_MS))
  await app.getByRole('button', { name: 'Stop' }).click()
  await app.getByRole('button', { name: 'Ask', exact: true }).waitFor()
  return longest
}

async function measureIn(browser: Browser, network: Network): Promise<Figure[]> {
  const desk = network.apps.assistant
  const words = Array.from({ length: Math.ceil(WORDS / 60) }, () => PARAGRAPH).join('\n\n')
  Object.assign(desk, { freePerDay: 1_000, wordsPerSecond: WORDS_PER_SECOND })
  desk.reply = () => ({ text: `It begins here. ${words}`, pages: [page1] })
  const context = await browser.newContext({ viewport: { width: 412, height: 915 }, reducedMotion: 'reduce' })
  const page = await context.newPage()
  await page.goto(network.app)
  await createWallet(page, PASSWORD)
  await prepare(page)
  await openApp(page, 'Oramel')
  await page.getByText(`Question ${TURNS - 1}?`).waitFor()
  const value = SLOWED_DOWN * (await calmest(() => longestStop(page)))
  return [
    { what: `${WORDS_PER_SECOND} words a second behind ${TURNS} answers stop it for`, value, atMost: 50, unit: 'ms' },
  ]
}

export const streamingAnAnswer = { name: 'the assistant on a slow phone', measure: () => withAppOpen(measureIn) }
