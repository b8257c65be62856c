// Measures how long the page's thread works when somebody uses the page.
import type { Locator, Page } from 'playwright-core'

interface TraceEvent {
  readonly name: string
  readonly pid: number
  readonly tid: number
  /** Microseconds of the clock. */
  readonly ts: number
  readonly dur?: number
  /** Microseconds of the processor, which other programs on the machine don't lengthen. */
  readonly tdur?: number
  readonly args?: { readonly name?: string; readonly data?: { readonly message?: string; readonly type?: string } }
}

/** This event includes the promises that the task settles; the other event for a task ends before them. */
const TASK = 'RunTask'
const TASKS = 'disabled-by-default-devtools.timeline'

/** What the page's thread did during `act`. */
async function traced(page: Page, act: () => Promise<unknown>, ...more: string[]): Promise<TraceEvent[]> {
  const browser = page.context().browser()
  if (!browser) throw new Error('The page has no browser.')
  await browser.startTracing(page, { categories: ['toplevel', 'cc', 'devtools.timeline', ...more] })
  await act()
  const { traceEvents } = JSON.parse(String(await browser.stopTracing())) as { traceEvents: TraceEvent[] }
  const threads = traceEvents.filter((event) => event.name === 'thread_name' && event.args?.name === 'CrRendererMain')
  return traceEvents.filter(({ pid, tid }) => threads.some((thread) => thread.pid === pid && thread.tid === tid))
}

/** Milliseconds that the page's thread worked for each event of a name, the longest first. */
export async function workOf(page: Page, name: string, act: () => Promise<unknown>): Promise<number[]> {
  return worksOf(name, await traced(page, act))
}

const worksOf = (name: string, events: readonly TraceEvent[]): number[] =>
  events
    .flatMap((event) => (event.name === name && event.tdur !== undefined ? event.tdur / 1_000 : []))
    .sort((a, b) => b - a)

/** What the page does for a frame, in milliseconds: all but the slowest twentieth stay under it. */
export async function frameOf(page: Page, act: () => Promise<unknown>): Promise<number> {
  const frames = await workOf(page, 'ProxyMain::BeginMainFrame', act)
  return frames[Math.floor(0.05 * frames.length)] ?? Number.POSITIVE_INFINITY
}

/** The longest work in one piece, in milliseconds. The page can draw nothing during it. */
export async function heldWhile(page: Page, act: () => Promise<unknown>): Promise<number> {
  const [longest = Number.POSITIVE_INFINITY] = worksOf(TASK, await traced(page, act, TASKS))
  return longest
}

/**
 * Milliseconds from a press to the picture that shows what `sign` selects, on a processor `slowedDown` times as slow:
 * the time that the page's thread works, times `slowedDown`, and the time that it waits. Time in which other programs
 * hold the processor doesn't count.
 */
export async function showing(page: Page, button: Locator, sign: string, slowedDown: number): Promise<number> {
  const press = () =>
    button.evaluate(
      (pressed: HTMLElement, selector) =>
        new Promise<void>((done) => {
          const look = new MutationObserver(() => {
            if (!document.querySelector(selector)) return
            look.disconnect()
            requestAnimationFrame(() =>
              setTimeout(() => {
                console.timeStamp('shown')
                done()
              }),
            )
          })
          look.observe(document.body, { childList: true, subtree: true })
          console.timeStamp('pressed')
          pressed.click()
        }),
      sign,
    )
  const events = await traced(page, press, TASKS)
  const [from = 0, to = 0] = ['pressed', 'shown'].map(
    (mark) => events.find(({ args }) => args?.data?.message === mark)?.ts,
  )
  let worked = 0
  let waited = to - from
  for (const { name, ts, dur = 0, tdur = 0 } of events) {
    if (name !== TASK || ts + dur < from || ts > to) continue
    worked += tdur
    waited -= Math.min(ts + dur, to) - Math.max(ts, from)
  }
  if (worked === 0) throw new Error('The browser told of no work.')
  return (slowedDown * worked + Math.max(0, waited)) / 1_000
}

/** Waits until the page has drawn what there was to draw. */
export const drawn = (page: Page): Promise<unknown> =>
  page.evaluate(async () => {
    for (let frames = 0; frames < 2; frames++) await new Promise(requestAnimationFrame)
    await new Promise((done) => setTimeout(done))
  })

const DEEDS: readonly unknown[] = ['click', 'keydown', 'input']

/**
 * The slowest answer to anything pressed or typed during `act`: how many milliseconds the page worked until the next
 * picture.
 */
export async function slowestAnswer(page: Page, act: () => Promise<unknown>): Promise<number> {
  await drawn(page)
  const events = await traced(page, () => act().then(() => drawn(page)), TASKS)
  const deeds = events.filter(({ name, args }) => name === 'EventDispatch' && DEEDS.includes(args?.data?.type))
  const pictures = events
    .flatMap(({ name, ts }) => (name === 'ProxyMain::BeginMainFrame' ? ts : []))
    .sort((a, b) => a - b)
  const answers = deeds.map((deed) => {
    const picture = pictures.find((ts) => ts > deed.ts) ?? Number.POSITIVE_INFINITY
    const tasks = events.filter(({ name, ts, dur = 0 }) => name === TASK && ts + dur > deed.ts && ts <= picture)
    return tasks.reduce((sum, { tdur = 0 }) => sum + tdur, 0) / 1_000
  })
  if (answers.length === 0) throw new Error('The browser told of nothing that was pressed.')
  return Math.max(...answers)
}
