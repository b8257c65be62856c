// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { subscribeLiveFeed } from './live-feed.ts'
import { recordClassOf } from './record-classes.ts'
import { eventTimeline } from './timeline.ts'

test.each([
  ['morvik-blast', '', 0],
  ['morvik-like', '', 1],
  ['varnok-keys', '', 2],
  ['map:morvik-handle', '', 3],
  ['morvik-assert', 'maze-run', 4],
  ['ski-run', '', 4],
  ['world-standings', '', 4],
  ['morvik-assert', 'a maze-run', 5],
  ['MAZE-run', '', 5],
  ['morvik-vote', 'maze-run', 5],
])('a record %s %s is of class %i', (tag, type, recordClass) => expect(recordClassOf(tag, type)).toBe(recordClass))

test('old records are replayed within 148 of 150 seconds', () => {
  const row = (seen: number, recordClass = 0) => ({ seen, recordClass })
  expect(eventTimeline([row(3000, 1), row(0), row(1000), row(1500, 2)]).events).toEqual([
    [0, 0],
    [37, 2],
    [148, 1],
  ])
  expect(eventTimeline([row(5), row(5)]).events.map(([at]) => at)).toEqual([0, 0])
  expect(eventTimeline([])).toEqual({ events: [], length: 150 })
})

const wall = () => ({ feed: vi.fn(), burst: vi.fn() })
const records = (...ids: number[]) =>
  Response.json({ records: ids.map((id) => ({ id, seen: 1000 + id, tag: 'morvik-chat', record: null })) })

let asked: string[] = []
let answer: () => Response | Promise<Response> = () => records()

beforeEach(() => {
  vi.useFakeTimers()
  asked = []
  const restore = answerRequests(async (url) => {
    asked.push(new URL(url).search)
    return answer()
  })
  return restore
})
afterEach(() => void vi.useRealTimers())

test('a wallpaper gets the old records first, and then each new one in turn', async () => {
  const first = wall()
  answer = () => records()
  const leave = subscribeLiveFeed(first)
  await vi.advanceTimersByTimeAsync(1)
  expect(first.feed).not.toHaveBeenCalled()

  answer = () => records(3, 1, 2)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(first.feed.mock.calls[0]?.[0].events).toHaveLength(3)
  expect(first.burst).not.toHaveBeenCalled()

  const second = wall()
  const leaveSecond = subscribeLiveFeed(second)
  expect(second.feed).toHaveBeenCalledOnce()

  answer = () => records(2, 3, 4, 5)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(second.burst).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(220)
  expect(first.burst.mock.calls).toEqual([[1], [1]])
  expect(asked).toEqual(['?limit=300', '?limit=300', '?limit=100&after=3'])

  leave()
  leaveSecond()
  await vi.advanceTimersByTimeAsync(120_000)
  expect(asked).toHaveLength(3)
})

test('an answer for a wallpaper that is gone does not reach the next one', async () => {
  let late = (_: Response) => {}
  answer = () => new Promise((done) => (late = done))
  subscribeLiveFeed(wall())()
  answer = () => Response.error()
  const next = wall()
  const leave = subscribeLiveFeed(next)
  late(records(1))
  await vi.advanceTimersByTimeAsync(1)
  expect(next.feed).not.toHaveBeenCalled()
  leave()
})
