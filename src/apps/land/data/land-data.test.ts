/*
 * Runs LandData against a made-up reader and checks what ends up in its facts. `open` installs the
 * answers, opens the data and records the paths that are asked for, and the cleanup after each
 * test undoes this. The tests cover reading the survey page by page, the founded plots that
 * follow, recovery after failures, and which district's card opens.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { setHosts } from '#common/hosts.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { LandData } from './land-data.ts'

let readers = 0
/**
 * Replaced by `open`. Until then it does nothing, so the cleanup also works after a test that
 * never got that far.
 */
let stop = () => {}
afterEach(() => stop())

/** Opens the map's data with a made-up reader. Paths that are not in `answers` fail. */
function open(answers: Readonly<Record<string, (query: URLSearchParams) => unknown>>) {
  const asked: string[] = []
  // Each test needs its own reader address, because answers are cached by address.
  setHosts({ reader: `https://reader-${++readers}.invalid` })
  const putBack = answerRequests(async (url) => {
    const { pathname, search, searchParams } = new URL(url)
    asked.push(pathname.replace('/api/velmora/', '') + search)
    // An answer function that returns null counts as a failure, just like a path without one. This
    // lets a test switch a path off and on while it runs.
    const answer = answers[pathname.replace('/api/velmora/', '')]?.(searchParams)
    return answer ? Response.json(answer) : Response.json({ error: 'Resting.' }, { status: 503 })
  })
  const data = new LandData()
  const close = data.open()
  // The data is closed while the fake answers are still in place, and only then are the former
  // ones put back.
  stop = () => {
    close()
    putBack()
  }
  return { data, asked }
}

const districts = (from: number, count: number, more: object = {}) =>
  Array.from({ length: count }, (_, at) => ({ height: from + at, ...more }))

test('the survey is read in long pages, and after it the plots that were founded', async () => {
  const { data, asked } = open({
    survey: (query) => ({
      surveyedUpTo: 12_000,
      districts: districts(Number(query.get('from')), 12_000, { lite: true }),
    }),
    'founded-map': () => ({ districts: [[3, 1, 0]] }),
  })
  await vi.waitFor(() => expect(data.facts.founded.founded[3]).toBe(1))
  expect(data.facts).toMatchObject({ surveyed: 12_000, reading: false, message: null })
  // 12,000 districts in pages of 5,000 take three requests, and the last page reaches beyond the
  // end of the survey. Each gets the same row for district 3, which lies only in the first page's
  // range.
  expect(asked.filter((path) => path.startsWith('founded'))).toEqual(
    [0, 5_000, 10_000].map((from) => `founded-map?from=${from}&count=5000`),
  )
})

test('districts that a broken connection left out are read once it is back', async () => {
  // The clock has to be faked before the data is opened, so that the timers it starts are fake,
  // too.
  vi.useFakeTimers()
  let isDown = true
  const { data } = open({ survey: () => (isDown ? null : { surveyedUpTo: 900, districts: districts(0, 900) }) })
  await vi.waitFor(() => expect(data.facts.message).toBe('Resting.'))
  isDown = false
  // Moves the fake clock on by 15 seconds, enough for the next attempt, without the test having to
  // wait.
  await vi.advanceTimersByTimeAsync(15_000)
  await vi.waitFor(() => expect(data.facts).toMatchObject({ surveyed: 900, message: null }))
  vi.useRealTimers()
})

test('if the reader has no long pages, shorter ones are read, and the user is told if one fails', async () => {
  const { data } = open({
    // Refuses long pages, which ask for `lite`, and any page that does not start at 0. Of 1,500
    // surveyed districts, the first 1,000 arrive and the rest fail.
    survey: (query) =>
      query.has('lite') || query.get('from') !== '0' ? null : { surveyedUpTo: 1_500, districts: districts(0, 1_000) },
  })
  await vi.waitFor(() => expect(data.facts.message).toBe('Resting.'))
  // The failed second page does not undo the first: district 999, the last one of that page, is
  // still in the store.
  expect([data.facts.surveyed, data.facts.store.get(999)?.height]).toEqual([1_500, 999])
})

test('of two districts that were pressed, only the last one opens', async () => {
  const { data } = open({})
  let answerFirst = () => {}
  // Takes over from the answers of `open`. District 4 is held back until the test releases it, and
  // district 5 is answered at once.
  const putBack = answerRequests(async (url) => {
    const height = Number(url.split('/').pop())
    if (height === 4) await new Promise<void>((done) => (answerFirst = done))
    return Response.json({ height, position: { x: 0, y: 0 } })
  })
  const slow = data.openDistrict(4)
  await data.openDistrict(5)
  answerFirst()
  await slow
  putBack()
  // The late answer opens no card, but it is not wasted: the full record of district 4 is kept in
  // the store.
  expect([data.facts.open?.height, data.facts.store.isFull(4)]).toEqual([5, true])
})

test('a district that the reader has not read opens no card', async () => {
  const { data } = open({})
  await data.openDistrict(7)
  expect(data.facts.open).toBeNull()
  // The message joins the district's number, the reader's own words and a hint about the likely
  // cause.
  expect(data.facts.message).toBe('District 7: Resting. The reader has not read that block yet.')
})
