// Asks for the canvas. If the browser has web workers, one of them reads the answers, so that they never hold up a
// stroke.
import { deadline } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { readerFetchOnce } from '#reader/reader.ts'
import { answerReader, type News } from './answer.ts'
// The worker's code is included as text: a separate file may fail to load, and then nobody would read the answers.
import CanvasWorker from './canvas.worker.ts?worker&inline'

const LIMIT_MS = 25_000

type Read = (body: ArrayBuffer) => Promise<News | null>

interface CanvasSource {
  /** Returns null if nothing has changed since the last time. */
  ask(): Promise<News | null>
  end(): void
}

function readerAside(): { read: Read; end(): void } {
  const worker = new CanvasWorker()
  const read: Read = (body) =>
    new Promise((resolve, reject) => {
      worker.onmessage = ({ data }: MessageEvent<{ news?: News | null; failed?: true }>) =>
        data.failed ? reject(new Error('The answer holds no canvas.')) : resolve(data.news ?? null)
      worker.onerror = () => reject(new Error('The worker failed.'))
      worker.postMessage(body, [body])
    })
  return { read, end: () => worker.terminate() }
}

function readerHere(): { read: Read; end(): void } {
  const read = answerReader()
  return { read: async (body) => read(new TextDecoder().decode(body)), end: () => {} }
}

export function openSource(): CanvasSource {
  const { read, end } = typeof Worker === 'undefined' ? readerHere() : readerAside()
  // Read one answer after the other, since each is compared with the one before.
  let last: Promise<unknown> = Promise.resolve()
  const askNow = async () => {
    try {
      const answer = await readerFetchOnce('/api/paint', { cache: 'no-store', signal: deadline(LIMIT_MS) })
      if (!answer.ok) throw new Error(`The network answered ${answer.status}.`)
      return await read(await answer.arrayBuffer())
    } catch (error) {
      throw new Failure('busy', 'The canvas could not be read just now.', { cause: error })
    }
  }
  return {
    ask() {
      const own = last.then(askNow)
      last = own.catch(() => {})
      return own
    },
    /** Ends this source once the current reading is done, because a painting may be waiting for that reading. */
    end: () => void last.then(end),
  }
}
