/*
 * Pins down the rules around a running city that need no screen: how many weeks a frame brings,
 * which events are news, which messages stay up, and how names and save lines read. The tests hand
 * plain values to functions and compare what comes back. `Pace` remembers earlier calls, so each
 * run starts with a new one and passes rising times.
 */
import { expect, test } from 'vitest'
import type { CityInPlay } from '../saves/city-in-play.ts'
import type { CityEvent } from '../sim/state.ts'
import { cityNameIdea, cleanCityName } from './founding/name-ideas.ts'
import { newsSince, Pace } from './pace.ts'
import { savedText, saveLineOf } from './saving/save-line.ts'
import { type Toast, withToast } from './told/toast-list.ts'

/** How many weeks go by in each of the 60 frames of a second. */
function weeksOf(aSecond: number): number[] {
  const pace = new Pace(0)
  // The extra 0.01 ms puts the last frame just past the full second, so that rounding can't cost
  // the last week.
  return Array.from({ length: 60 }, (_, frame) => pace.weeks(((frame + 1) * 1_000) / 60 + 0.01, aSecond))
}

test('time goes by as fast as was chosen', () => {
  const sum = (weeks: number[]) => weeks.reduce((all, one) => all + one, 0)
  expect([0, 1, 3, 10].map((speed) => sum(weeksOf(speed)))).toEqual([0, 1, 3, 10])
})

test('a city does not race to catch up after its page was asleep', () => {
  const pace = new Pace(0)
  // A minute at 10 weeks a second would be 600 weeks. The 2 here and the 3 next fit a gap cut to
  // 250 ms: 2.5 weeks each, with the half carried over.
  expect(pace.weeks(60_000, 10)).toBe(2)
  expect(pace.weeks(120_000, 10)).toBe(3)
  pace.weeks(120_100, 0)
  // Only the 50 ms since the paused call count, which is half a week. Counting from 120,000 would
  // make it 1.5 weeks and give 1.
  expect(pace.weeks(120_150, 10)).toBe(0)
})

test('only events that are new are told, even after the oldest ones were dropped', () => {
  const news: CityEvent[] = [1, 2, 3].map((t) => ({ t, kind: 'build', text: `${t}` }))
  const [first, second, third] = news
  expect(newsSince(news, undefined, 0)).toEqual(news)
  expect(newsSince(news, second, 3)).toEqual([third])
  // A copy isn't found in the list, just like an event that was dropped, so the week decides:
  // events from week 2 on are new.
  expect(newsSince(news, { ...first } as CityEvent, 2)).toEqual([second, third])
  expect(newsSince(news, { ...first } as CityEvent, 4)).toEqual([])
})

test('at most three messages are shown, at most one with a button, and none goes away while its button is at work', () => {
  const toast = (id: number, more: Partial<Toast> = {}): Toast => ({
    id,
    text: `${id}`,
    kind: 'no',
    busy: false,
    ...more,
  })
  const act = { label: '', busy: '', icon: '', run: async () => {} }
  const ids = (list: Toast[]) => list.map(({ id }) => id)
  expect(ids(withToast([toast(1), toast(2), toast(3)], toast(4)))).toEqual([2, 3, 4])
  expect(ids(withToast([toast(1, { text: 'x' }), toast(2)], toast(3, { text: 'x' })))).toEqual([2, 3])
  expect(ids(withToast([toast(1, { act }), toast(2)], toast(3, { act })))).toEqual([2, 3])
  // A busy message stays even if the new one has a button too. In the next case 1 is the oldest
  // but busy, so 2 makes room instead.
  expect(ids(withToast([toast(1, { act, busy: true })], toast(2, { act })))).toEqual([1, 2])
  expect(ids(withToast([toast(1, { act, busy: true }), toast(2), toast(3)], toast(4)))).toEqual([1, 3, 4])
})

test('a new city is offered a name, and a typed name is tidied up', () => {
  expect([0, 1, 2].map((n) => cityNameIdea('812.3', 'plain', n))).toEqual([
    'Juniper Crossing',
    'Hazel Junction',
    'Sorreldale',
  ])
  // With the same seed and number, plain ground gave 'Hazel Junction': here the ground changes
  // only the second word.
  expect(cityNameIdea('812.3', 'forest', 1)).toBe('Hazel Hollow')
  expect(['  New   Harbor ', '   ', 'x'.repeat(41)].map(cleanCityName)).toEqual(['New Harbor', null, null])
})

test('the title bar tells what is on chain', () => {
  const city = (changes: object) =>
    ({ saving: null, base: null, saved: 0, sim: { log: [], tick: 4 }, ...changes }) as unknown as CityInPlay
  // Saved at 0 and looked at 720,000 ms later, hence the 12 minutes. `to` equals the tick of 4;
  // with `to: 0` the save lies behind the city and the line turns dirty.
  const base = { txid: '', to: 4, at: 0 }
  const lines = [null, city({}), city({ base }), city({ base: { ...base, to: 0 } }), city({ saving: {} })]
  expect(lines.map((one) => saveLineOf(one, 720_000)).map(({ text, tone }) => `${tone}: ${text}`)).toEqual([
    'visit: Visiting: look only',
    'none: not saved yet',
    'ok: saved on chain 12 min ago',
    'dirty: saved on chain 12 min ago',
    'busy: Saving on chain…',
  ])
  expect(savedText({ parts: 3, txid: 'ab', why: null })).toBe('Saved on chain, in 3 saves.')
  // The first parts of this save are on chain, but not the last one.
  expect(savedText({ parts: 2, txid: null, why: 'no answer' })).toBe('Not saved on chain: no answer')
})
