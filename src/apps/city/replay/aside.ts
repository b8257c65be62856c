// Replaying a city's history takes seconds, so a worker does it while the page goes on drawing.
import { type Asked, type Jobs, runJob } from './jobs.ts'
// The worker's code is inlined: a separate file might not load, and then a long history would hold up the page for
// minutes.
import ReplayWorker from './replay.worker.ts?worker&inline'

/**
 * Runs a job in a worker: `aside(signal, 'replaySaves', plot, origin, saves)`. Abort the signal to end the worker when
 * nobody needs the result any more.
 */
export async function aside<Name extends keyof Jobs>(
  signal: AbortSignal,
  name: Name,
  ...given: Parameters<Jobs[Name]>
): Promise<ReturnType<Jobs[Name]>> {
  signal.throwIfAborted()
  const asked: Asked<Name> = { name, given }
  return typeof Worker === 'undefined' ? runJob(asked) : inWorker(signal, asked)
}

function inWorker<Name extends keyof Jobs>(signal: AbortSignal, asked: Asked<Name>): Promise<ReturnType<Jobs[Name]>> {
  const worker = new ReplayWorker()
  const over = new AbortController()
  return new Promise<ReturnType<Jobs[Name]>>((resolve, reject) => {
    signal.addEventListener('abort', () => reject(signal.reason), { signal: over.signal })
    worker.onmessage = ({ data }: MessageEvent<ReturnType<Jobs[Name]>>) => resolve(data)
    worker.onerror = ({ message }) => {
      if (message) reject(new Error(message))
      // This browser can't start a worker, so the page does the work itself, and can't be used until it is done.
      else resolve(Promise.resolve(asked).then(runJob))
    }
    worker.postMessage(asked)
  }).finally(() => {
    over.abort()
    worker.terminate()
  })
}
