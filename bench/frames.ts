// How long the page's thread works for what somebody does with it.
import type { Page } from 'playwright-core'

interface TraceEvent {
  readonly name: string
  readonly pid: number
  readonly tid: number
  /** Microseconds of the processor, which other programs on the machine don't lengthen. */
  readonly tdur?: number
  readonly args?: { readonly name?: string }
}

/** Milliseconds that the page's thread worked for each event of a name, the longest first. */
export async function workOf(page: Page, name: string, act: () => Promise<unknown>): Promise<number[]> {
  const browser = page.context().browser()
  if (!browser) throw new Error('The page has no browser.')
  await browser.startTracing(page, { categories: ['toplevel', 'cc', 'devtools.timeline'] })
  await act()
  const { traceEvents } = JSON.parse(String(await browser.stopTracing())) as { traceEvents: TraceEvent[] }
  const threads = traceEvents.filter((event) => event.name === 'thread_name' && event.args?.name === 'CrRendererMain')
  const isPage = ({ pid, tid }: TraceEvent) => threads.some((thread) => thread.pid === pid && thread.tid === tid)
  const works = traceEvents.filter((event) => event.name === name && event.tdur !== undefined && isPage(event))
  return works.map(({ tdur = 0 }) => tdur / 1_000).sort((a, b) => b - a)
}

/** What the page does for a frame, in milliseconds: all but the slowest twentieth stay under it. */
export async function frameOf(page: Page, act: () => Promise<unknown>): Promise<number> {
  const frames = await workOf(page, 'ProxyMain::BeginMainFrame', act)
  return frames[Math.floor(0.05 * frames.length)] ?? Number.POSITIVE_INFINITY
}

/** The longest time, in milliseconds, for which the page could not draw meanwhile. */
export async function heldWhile(page: Page, act: () => Promise<unknown>): Promise<number> {
  const watch = await page.evaluateHandle(() => {
    const watched = { longest: 0, last: performance.now() }
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = () => {
      const time = performance.now()
      watched.longest = Math.max(watched.longest, time - watched.last)
      watched.last = time
      port2.postMessage(null)
    }
    port2.postMessage(null)
    return { watched, stop: () => port1.close() }
  })
  await act()
  return watch.evaluate(({ watched, stop }) => {
    stop()
    return watched.longest
  })
}
