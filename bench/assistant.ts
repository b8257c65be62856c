// An answer that streams in at the end of a long conversation, in the built app, on a processor slowed down four times: how long
// the page stands still.
import type { Browser, Page } from 'playwright-core'
import type { Network } from '../network/open.ts'
import { createWallet, openApp } from '../test/app/app-driver.ts'
import { calmest, type Figure } from './measure.ts'
import { PASSWORD, SLOWED_DOWN } from './slow-phone.ts'
import { withAppOpen } from './with-app-open.ts'

const TURNS = 60
const WORDS_PER_SECOND = 200
/** Enough for a machine that takes long to hand over what it saw: the answer is stopped then. */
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

interface TraceEvent {
  name: string
  tid: number
  args?: { name?: string }
  /** Microseconds that the thread itself worked: a busy machine does not add to it. */
  tdur?: number
}

/** The longest work in one piece while words arrive, in milliseconds. */
async function longestStop(browser: Browser, page: Page): Promise<number> {
  const app = page.getByRole('region', { name: 'Oramel', exact: true })
  await app.getByRole('textbox', { name: 'Ask Oramel…' }).fill('And then?')
  await app.getByRole('button', { name: 'Ask', exact: true }).click()
  await app.getByRole('log').getByText('begins here').last().waitFor()
  await browser.startTracing(page, { categories: ['toplevel', 'disabled-by-default-devtools.timeline'] })
  await page.waitForTimeout(WATCHED_MS)
  const trace = JSON.parse((await browser.stopTracing()).toString()) as { traceEvents: TraceEvent[] }
  await app.getByRole('button', { name: 'Stop' }).click()
  await app.getByRole('button', { name: 'Ask', exact: true }).waitFor()
  const events = trace.traceEvents
  const pages = new Set(events.filter(({ args }) => args?.name === 'CrRendererMain').map(({ tid }) => tid))
  const tasks = events.filter(({ name, tid }) => name.endsWith('RunTask') && pages.has(tid))
  if (tasks.length === 0) throw new Error('The browser told of no work.')
  return tasks.reduce((most, { tdur = 0 }) => Math.max(most, tdur), 0) / 1000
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
  const devtools = await context.newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWED_DOWN })
  const value = await calmest(() => longestStop(browser, page))
  return [
    { what: `${WORDS_PER_SECOND} words a second behind ${TURNS} answers stop it for`, value, atMost: 50, unit: 'ms' },
  ]
}

export const streamingAnAnswer = { name: 'the assistant on a slow phone', measure: () => withAppOpen(measureIn) }
