/*
 * Checks that `aside` does the job on the page when a worker fails to start.
 */
import { expect, test, vi } from 'vitest'
import { sampleOrigin, samplePlot } from '../sim/samples.testing.ts'
import { aside } from './aside.ts'

test('a city is replayed even if its worker cannot be loaded', async () => {
  class Unloaded {
    onerror?: (event: Event) => void
    /**
     * A plain `Event` has no `message`, which `inWorker` takes to mean that the worker never
     * started, not that the job failed.
     */
    postMessage = () => queueMicrotask(() => this.onerror?.(new Event('error')))
    terminate = () => {}
  }
  vi.stubGlobal('Worker', Unloaded)
  const played = aside(new AbortController().signal, 'cityFromLog', samplePlot, sampleOrigin, [], 3)
  await expect(played.finally(() => vi.unstubAllGlobals())).resolves.toMatchObject({ tick: 3 })
})
