// Keeps a small note of what the app is doing. A run that is killed can't say so itself: the next start reads its note.
import { every, now, within } from '#common/clock.ts'
import { listen } from '#common/events.ts'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'
import { APP_VERSION } from '#common/version.ts'
import { phone } from '#phone/phone.ts'
import type { ExitRecord } from '#phone/plugins/own.ts'
import { pageInFront } from '../page-front.ts'
import { heapRange, lastRunReport, type RunNote } from './last-run.ts'
import { runActivity, setRunActivity } from './run-activity.ts'

const NOTE_KEY = 'quenrix.runNote'
const RUN_NOTE_MS = 15_000
const EXIT_RECORD_WAIT_MS = 3_000

/** Kinds of reading that the note names. */
const NAMED_KINDS = ['new', 'refresh', 'auto', 'resync']

interface Watch {
  /** Whether a wallet is unlocked. */
  open(): boolean
  report(where: string, message: string): void
}

/** Reports how the last run ended, and notes what this run does until the returned function is called. */
export function startRunWatch({ open, report }: Watch): () => void {
  const started = now()
  const lastNote = readStoredJson(NOTE_KEY)
  void lastExitRecord().then((record) => {
    const found = lastRunReport(lastNote, started, record)
    if (found) report(found.where, found.message)
  })

  let front = !document.hidden
  const write = () => {
    const note: RunNote = {
      v: APP_VERSION,
      at: now(),
      started,
      front,
      browsing: pageInFront(),
      open: open(),
      doing: runActivity(),
      heap: heapRange(usedMemory()),
    }
    writeStoredJson(NOTE_KEY, note)
  }
  const turn = (toFront: () => boolean) => () => {
    front = toFront()
    write()
  }

  const end = new AbortController()
  const { signal } = end
  document.addEventListener(
    'pause',
    turn(() => false),
    { signal },
  )
  document.addEventListener(
    'resume',
    turn(() => true),
    { signal },
  )
  document.addEventListener(
    'visibilitychange',
    turn(() => !document.hidden),
    { signal },
  )
  const stopReading = listen('quenrix:reading', (status) => {
    if (status) setRunActivity(NAMED_KINDS.includes(status.kind) ? `reading (${status.kind})` : 'reading')
    else if (runActivity().startsWith('reading')) setRunActivity('')
  })
  write()
  const stopNotes = every(RUN_NOTE_MS, write)
  return () => {
    end.abort()
    stopReading()
    stopNotes()
  }
}

/** The phone's record of how the app last ended; null if there is none, or if it could not be read in time. */
const lastExitRecord = (): Promise<ExitRecord | null> =>
  within(EXIT_RECORD_WAIT_MS, phone.lastExit(), null).catch(() => null)

/** How many bytes of memory the page uses; undefined in browsers other than Chromium. */
function usedMemory(): number | undefined {
  const { memory } = performance as Performance & { memory?: { usedJSHeapSize?: number } }
  return memory?.usedJSHeapSize
}
