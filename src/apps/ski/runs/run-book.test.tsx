/*
 * Runs `RunBook` against a faked reader and a faked wallet, with fake timers standing in for the
 * pauses between reports. A test puts the reader's replies in `answers`, opens a book, finishes
 * one or more runs and lets the timers run out. It then looks at the last state the book told, at
 * the records the wallet was asked to sign, or at the paths in `posted`. Replies are handed out in
 * the order in which reports arrive, whichever run they are about.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setHosts } from '#common/hosts.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { newSkier, type Skier } from '#games/ski/skier.ts'
import { type FakeFacade, fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY } from '../../../../test/samples.ts'
import { RunBook, type Runs } from './run-book.ts'

const CHAIN = 'c'.repeat(64)
const MEDAL = { place: 2, district: 9 }

/** The reader's answers to the reports of runs, in order; null for no answer. */
let answers: (object | null)[] = []
let posted: string[] = []
let facade: FakeFacade
let putBack = () => {}
beforeEach(() => {
  vi.useFakeTimers()
  setHosts({ reader: 'https://reader.invalid' })
  posted = []
  facade = fakeFacade({
    wallet: {
      identityAddress: IDENTITY,
      signRecord: (record: { p: string }) => ({ ...record, pub: IDENTITY.pub, sig: 'sig' }) as never,
    },
  })
  putBack = answerRequests(async (url) => {
    const { pathname } = new URL(url)
    posted.push(pathname)
    if (pathname === '/api/ski/board') return Response.json({ best: [{ addr: '1okta', best: 11 }], online: [] })
    // Other paths get a txid, so a record that is posted on chain succeeds.
    if (pathname !== '/api/ski/run') return Response.json({ txid: CHAIN, free: true })
    const answer = answers.shift()
    // An exhausted queue fails in the same way as a null, because `shift` then gives undefined.
    // The book takes the error for no answer and tries again.
    if (!answer) throw new Error('Nobody there.')
    return Response.json(answer)
  })
})
afterEach(() => {
  putBack()
  vi.useRealTimers()
})

/**
 * The time has a fraction on purpose: `finish` rounds 65.9 down, so results show 65 seconds.
 */
const run = (furthest: number): Skier => Object.assign(newSkier(0), { furthest, t: 65.9, crashes: 1 })
const open = () => {
  const told: Runs[] = []
  const book = new RunBook((runs) => told.push(runs))
  return { book, last: () => told.at(-1) }
}
/**
 * Counts attempts to sign, not requests sent: a report that the wallet refuses is counted too.
 */
const reports = () => facade.argsOf('wallet.signRecord').filter(([record]) => (record as { p: string }).p === 'ski-run')
const records = () =>
  facade.argsOf('wallet.signRecord').filter(([record]) => (record as { p: string }).p === 'morvik-assert')

test('a late answer about one run does not change the result of the next one', async () => {
  answers = [null, { ok: true, ranked: true, best: 9, medal: MEDAL }, { ok: true, ranked: true, best: 9 }]
  const { book, last } = open()
  const first = book.finish(run(9))
  expect(last()?.result).toMatchObject({ furthest: 9, seconds: 65 })
  // Long enough for the first report to fail, but shorter than the first pause of 2,500 ms, so the
  // first run is still waiting when the next one begins.
  await vi.advanceTimersByTimeAsync(100)
  book.begin()
  const second = book.finish(run(4))
  await vi.runAllTimersAsync()
  await Promise.all([first, second])
  expect(last()?.result).toMatchObject({ furthest: 4, best: 9, chain: expect.any(String) })
  // The second run takes the answer with the medal, and the first run's retry gets the last one,
  // which has none. Had that late answer been added, its undefined medal would have replaced this
  // one.
  expect(last()?.result?.medal).toEqual(MEDAL)
})

/**
 * Each row holds the title, the furthest district, the reader's answers, and how many reports and
 * chain records must be signed.
 */
const endings = [
  ['is ranked goes on chain', 9, [{ ok: true, ranked: true, best: 9 }], 1, 1],
  ['is not ranked stays off the chain', 9, [{ ok: true, ranked: false }], 1, 0],
  ['ends at Genesis stays off the chain', 0, [{ ok: true, ranked: true }], 1, 0],
  ['is refused goes on chain all the same', 9, [{ ok: false }], 1, 1],
  ['gets no answer is reported three times, and goes on chain', 9, [null, null, null], 3, 1],
] as const
test.each(endings)('a run that %s', async (_, furthest, given, reported, recorded) => {
  answers = [...given]
  const finished = open().book.finish(run(furthest))
  await vi.runAllTimersAsync()
  await finished
  expect([reports().length, records().length]).toEqual([reported, recorded])
})

test('without a wallet, the result of a run is shown, but nothing is posted', async () => {
  facade.set({ wallet: { signRecord: new Error('unlock first') } })
  const { book, last } = open()
  // No timers need to run here: a failed signature ends the retries before the first pause.
  await book.finish(run(9))
  expect(last()).toMatchObject({ noWallet: true, result: { furthest: 9 } })
  expect([reports().length, posted]).toEqual([1, ['/api/ski/board']])

  const signRecord = (record: { p: string }) => ({ ...record, pub: IDENTITY.pub, sig: 'sig' }) as never
  facade.set({ wallet: { signRecord } })
  answers = [{ ok: true, ranked: true, best: 9 }]
  await book.finish(run(9))
  expect([last()?.noWallet, records().length]).toEqual([false, 1])
})

test('an answer that is not a board does not replace the last one', async () => {
  const { book } = open()
  await book.loadBoard()
  // Without `best` the reply is no valid board, so the one that was loaded before must stay.
  answerRequests(async () => Response.json({ online: [] }))
  await book.loadBoard()
  expect(book.board?.best).toHaveLength(1)
})
