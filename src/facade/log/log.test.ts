// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { announce } from '#common/events.ts'
import { useRequest } from '#common/request.ts'
import { readStoredJson } from '#common/storage/storage.ts'
import { fakePhone } from '#phone/phone.testing.ts'
import { usePhone } from '#phone/phone.ts'
import { lastRunReport } from './last-run.ts'
import { maskMessage } from './mask.ts'
import { watchPageErrors } from './page-errors.ts'
import { reportToLog } from './reporter.ts'
import { setRunActivity } from './run-activity.ts'
import { startRunWatch } from './run-watch.ts'

/**
 * Tests the log from masking a message, through sending reports, to judging how the previous run
 * ended. The tests share a fake clock and a fake request function that records each body in `sent`
 * and then fails as if offline, so `sent` holds attempts and not deliveries. The tests of the last
 * run check the reports directly: first from notes written by hand, then from a note that the
 * watch itself has stored.
 */
interface Sent {
  where: string
  message: string
}
let sent: Sent[] = []
/**
 * Puts back the request function that was in use before the test.
 */
let offline: () => void

beforeEach(() => {
  // Time stands still unless a test moves it, so limits such as one report a minute can be checked
  // exactly.
  vi.useFakeTimers({ now: 1_700_000_000_000 })
  sent = []
  offline = useRequest(async (_, init) => {
    sent.push(JSON.parse(String(init?.body)))
    throw new TypeError('Failed to fetch')
  })
})
afterEach(() => {
  offline()
  vi.useRealTimers()
})

// Pairs each message with its masked form. Amounts, names, addresses, keys and runs of twelve
// words disappear, while the status number in the last row stays readable. An output index such as
// `_0` goes together with the key before it.
test.each([
  ['No coins at 1BitcoinEaterAddressDontSendf59kuE now', 'No coins at <address> now'],
  ['user id: 4711, Accounts "12"', 'user id: …, Accounts "…"'],
  ['see #31 and @7', 'see #… and @…'],
  ['to 0x52908400098527886E0F7030069857D2E4169EE7', 'to <address>'],
  ['to bel1q5n7zrw2vp', 'to <address>'],
  ['to 7EcDhSYGxXyscszYEp35KHN8vvw3svAuLKTzXwCFLtV', 'to <address>'],
  ['needs 0.5 SOL and 1,200ETH', 'needs … SOL and …ETH'],
  ['Have 12 but want 1,345.5', 'Have … but want …'],
  ['Nobody has ann@pay.example or $sarah, for $1,200.50', 'Nobody has <name> or $…, for $…'],
  [`key ${'0f'.repeat(32)}, coin ${'a1'.repeat(32)}_0`, 'key <key>, coin <key>'],
  [
    'xprv9s21ZrQH143K3QTDL4LXw2F7HEK3wJUD2nW2nRk4stbPy6cq3jPPqjiChkVvvNKmPGJxWUtg6LnF5kejMRNNU3TGtRBeJgk33yuGBxrMPHi',
    '<key>',
  ],
  ['to bc1qar0srrr7xfkvy5l643lydnw9re59gtzzwf5mdq', 'to <address>'],
  ['12345 satoshis available but need 6789; 0.5 BSV', '… satoshis available but need …; … BSV'],
  [`Wrong: ${'abandon '.repeat(11)}about`, 'Wrong: <words>'],
  [`Wrong: ${Array.from({ length: 12 }, (_, at) => `${at + 1}. zoo`).join(' ')}`, 'Wrong: 1. <words>'],
  ['The explorer answered 502.', 'The explorer answered 502.'],
])('%s is sent as %s', (message, masked) => expect(maskMessage(message)).toBe(masked))

describe('reports', () => {
  test('the same failure is reported at most once a minute, and a long message is cut', () => {
    const long = 'x'.repeat(5_000)
    reportToLog('wallet:send', long)
    // No time has passed since the call above, so this one is dropped. The next has another
    // `where` and is counted separately, which leaves three reports from four calls.
    reportToLog('wallet:send', long)
    reportToLog('wallet:sendToken', long)
    vi.advanceTimersByTime(60_000)
    reportToLog('wallet:send', long)
    expect(sent.map(({ where }) => where)).toEqual(['wallet:send', 'wallet:sendToken', 'wallet:send'])
    // The message of 5,000 characters arrives cut to its first 1,200.
    expect(sent[0]).toEqual({
      app: 'wallet-phone',
      version: expect.stringMatching(/^\d+\.\d+\.\d+$/),
      where: 'wallet:send',
      message: 'x'.repeat(1_200),
    })
  })

  test.each(['', 'The user declined this request.', 'The wallet is locked.', 'Cancelled'])(
    '%j is not reported',
    (message) => {
      reportToLog('wallet:send', message)
      expect(sent).toEqual([])
    },
  )

  test('errors that nobody caught are reported, except a sign-in that breaks right after the app came back', () => {
    const stop = watchPageErrors()
    const reject = (reason: unknown) => {
      // The event is put together by hand from a plain `Event` and a `reason`. It must be
      // cancelable, or `defaultPrevented` would stay false whatever the watcher does.
      const event = Object.assign(new Event('unhandledrejection', { cancelable: true }), { reason })
      window.dispatchEvent(event)
      return event.defaultPrevented
    }
    window.dispatchEvent(new ErrorEvent('error', { filename: 'https://a/b/app-1.js', lineno: 7, message: 'Boom' }))
    // Ordinary rejections are reported but not cancelled. One without a reason is logged as
    // "rejected".
    expect([reject(new Error('Lost')), reject(undefined)]).toEqual([false, false])
    document.dispatchEvent(new Event('resume'))
    vi.advanceTimersByTime(30_000)
    expect(reject(new Error('no BRC-103 initial response'))).toBe(true)
    vi.advanceTimersByTime(30_000)
    // Now 60 seconds after the return and still held back. It adds no second entry to `sent`,
    // because the same failure was reported only 30 seconds earlier.
    expect(reject(new Error('no BRC-103 initial response'))).toBe(true)
    stop()
    // Must leave no trace: the list below has no entry for it.
    reject(new Error('After the end'))
    expect(sent.map(({ where, message }) => [where, message])).toEqual([
      ['page: app-1.js:7', 'Boom'],
      ['unhandled', 'Lost'],
      ['unhandled', 'rejected'],
      ['mail sign-in', 'the message host did not answer the sign-in in time'],
    ])
  })
})

describe('the last run', () => {
  // A run that began at 40,000 and made its last note at 100,000. The cases vary only `front` and
  // the phone's record.
  const note = {
    v: '1.2.3',
    at: 100_000,
    started: 40_000,
    front: true,
    browsing: false,
    open: true,
    doing: '',
    heap: '',
  }
  const inBack = { ...note, front: false }
  // `reason` is an index into `EXIT_REASONS`: 3 is low memory, 4 a crash, 11 a stop by the user.
  // The usual time lies after the run's start, so the record belongs to this run; 39,999 lies just
  // before it and is ignored.
  const exit = (reason: number, at = 100_001) => ({ known: true, at, reason, importance: 100 })

  test.each([
    ['without a note is not reported', null, exit(4), null],
    ['with a broken note is not reported', { front: 'yes' }, exit(4), null],
    ['that the user stopped is not reported', note, exit(11), null],
    ['that was killed in front is reported as short of memory', note, exit(3), 'low-memory'],
    ['that ended in front without a record is reported without a reason', note, null, 'not known'],
    ['that ended in front with an older record is reported without a reason', note, exit(4, 39_999), 'not known'],
    ['that ended in the background without a record is not reported', inBack, null, null],
    ['that was killed in the background for memory is not reported', inBack, exit(3), null],
    ['that crashed in the background is reported', inBack, exit(4), 'crash'],
  ])('%s', (_, last, record, why) => {
    const report = lastRunReport(last, 500_000, record)
    // Without a report the expression itself is null, so the same line also covers the rows that
    // expect none.
    expect(report && JSON.parse(report.message).why).toBe(why)
    if (report) expect(report.where).toBe(`last run: ended in ${last === inBack ? 'back' : 'front'}`)
  })

  test('the watch notes what the app does, and the next start reports a run that was killed', async () => {
    const fake = fakePhone()
    const restore = usePhone(fake.phone)
    const reports: Sent[] = []
    const watch = { open: () => true, report: (where: string, message: string) => reports.push({ where, message }) }

    // Calling `kill` later ends this watch, and its last note stays in storage as the trace of a
    // run that was cut off.
    const kill = startRunWatch(watch)
    const reading = { kind: 'auto', label: '', message: '', done: 0, total: 0, seconds: 0, waiting: 0 }
    announce('quenrix:reading', reading)
    vi.advanceTimersByTime(15_000)
    expect(readStoredJson('quenrix.runNote')).toMatchObject({ front: true, open: true, doing: 'reading (auto)' })
    // Takes over as `doing` in the next note, since the reading ends on the following line.
    setRunActivity('saving')
    announce('quenrix:reading', null)
    vi.advanceTimersByTime(15_000)
    kill()

    // 300,000 KiB are about 293 MiB, hence "200-500MB" below. The record says "cached", yet the
    // report says "front", because that word comes from the app's own note.
    fake.answers.lastExit = { known: true, at: Date.now(), reason: 3, importance: 400, pss: 300_000 }
    // Starts the next run's watch and stops it at once; the report on the earlier run must still
    // come within the three seconds that follow.
    startRunWatch(watch)()
    await vi.advanceTimersByTimeAsync(3_000)
    // The activity outlives a watch, so it is cleared here for whatever runs next.
    setRunActivity('')
    restore()
    expect(reports.map(({ where }) => where)).toEqual(['last run: ended in front'])
    expect(JSON.parse(reports[0]?.message ?? '')).toMatchObject({
      ran: '<1m',
      doing: 'saving',
      why: 'low-memory',
      importance: 'cached',
      pss: '200-500MB',
    })
  })
})
