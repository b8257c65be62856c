// Judges how the app's last run ended, from its own note and the phone's record.
import { pick } from '#common/json.ts'
import type { ExitRecord } from '#phone/plugins/own.ts'

/** What the app notes about itself every 15 seconds, and whenever the user leaves the app or comes back. */
export interface RunNote {
  /** The app's version. */
  v: string
  at: number
  started: number
  front: boolean
  /** Whether a web page is open that was opened, or changed its address, in the last 15 minutes. */
  browsing: boolean
  /** Whether a wallet is unlocked. */
  open: boolean
  doing: string
  /** The page's memory as a range, empty when the browser does not tell. */
  heap: string
}

/** Why Android ended the app. The index is Android's number for the reason. */
const EXIT_REASONS = [
  'unknown',
  'exit-self',
  'signaled',
  'low-memory',
  'crash',
  'crash-native',
  'anr',
  'initialization-failure',
  'permission-change',
  'excessive-resource-usage',
  'user-requested',
  'user-stopped',
  'dependency-died',
  'other',
  'freezer',
  'package-state-change',
  'package-updated',
]
const QUIET_EXITS = ['user-requested', 'user-stopped', 'package-updated', 'package-state-change', 'permission-change']
const CRASH_EXITS = ['crash', 'crash-native', 'anr', 'excessive-resource-usage', 'initialization-failure']

const IMPORTANCE_NAMES: Record<number, string> = {
  100: 'foreground',
  125: 'foreground-service',
  200: 'visible',
  230: 'perceptible',
  300: 'service',
  325: 'top-sleeping',
  350: 'cant-save-state',
  400: 'cached',
  1000: 'gone',
}

const MINUTE_MS = 60_000
const MIB = 1_048_576

/** 90 seconds → "1-5m". */
function durationRange(ms: number): string {
  const minutes = ms / MINUTE_MS
  if (minutes < 1) return '<1m'
  if (minutes < 5) return '1-5m'
  if (minutes < 30) return '5-30m'
  return minutes < 60 ? '30-60m' : '1h+'
}

/** 150 MiB → "100-200MB"; empty when the size is not known. */
export function heapRange(bytes: number | undefined): string {
  if (bytes === undefined || !Number.isFinite(bytes)) return ''
  if (bytes < 100 * MIB) return '<100MB'
  if (bytes < 200 * MIB) return '100-200MB'
  if (bytes < 500 * MIB) return '200-500MB'
  return bytes < 1024 * MIB ? '500MB-1GB' : '1GB+'
}

const isRunNote = (note: unknown): note is Pick<RunNote, 'front' | 'at' | 'started'> & Partial<RunNote> =>
  typeof pick(note, 'front') === 'boolean' &&
  typeof pick(note, 'at') === 'number' &&
  typeof pick(note, 'started') === 'number'

/**
 * Returns what the log should hear of the last run. Returns null if there is no note, if the user or an update ended
 * the app, or if it ended in the background without a crash.
 */
export function lastRunReport(
  note: unknown,
  now: number,
  record: ExitRecord | null,
): { where: string; message: string } | null {
  if (!isRunNote(note)) return null
  // An older record belongs to an earlier run.
  const exit = record?.known && typeof record.at === 'number' && record.at >= note.started ? record : null
  const reason = exit ? (EXIT_REASONS[exit.reason ?? 0] ?? 'unknown') : ''
  if (QUIET_EXITS.includes(reason) || (!note.front && !CRASH_EXITS.includes(reason))) return null
  const run = {
    version: String(note.v ?? ''),
    ran: durationRange(Math.max(0, note.at - note.started)),
    gap: durationRange(Math.max(0, now - note.at)),
    browsing: note.browsing === true,
    open: note.open === true,
    doing: note.doing || 'nothing said',
    heap: note.heap || 'not known',
  }
  return {
    where: `last run: ended in ${note.front ? 'front' : 'back'}`,
    message: JSON.stringify({ ...run, ...(exit ? exitDetails(exit, reason) : { why: 'not known' }) }),
  }
}

const exitDetails = ({ importance, status, pss, rss }: ExitRecord, why: string) => ({
  why,
  importance: importance === undefined ? '' : (IMPORTANCE_NAMES[importance] ?? String(importance)),
  status: status ?? null,
  ...(pss !== undefined && { pss: heapRange(pss * 1024) }),
  ...(rss !== undefined && { rss: heapRange(rss * 1024) }),
})
