/*
 * Checks the rules of the game, the race and the trip at the points where they change: exact
 * thresholds, ties, missing stored values and the wording of each text. The functions get their
 * times, counts and stored strings as arguments, so no clock or storage has to be faked.
 */
import { expect, test } from 'vitest'
import { clickLevel, NO_STREAK, nextStreak, readBadges, readLife, streakCall, streakProgress } from './game.ts'
import { barPercent, headToHeadLine, raceYouLine } from './race.ts'
import { clicksToReach, distanceText, lanePosition, MILESTONES, milestonesCrossed, tripProgress } from './trip.ts'
import { ordinalText, timeLeftText, usdText } from './words.ts'

test('the number of clicks to each milestone never changes', () => {
  // Takes the first 16 of the 17 milestones, so Alpha Centauri is left out.
  const clicks = MILESTONES.slice(0, 16).map(({ km }) => clicksToReach(km))
  // Fixed numbers, so a change to the step length or to one of these distances fails here. The
  // first is 400 m / 0.762 m = 524.93, rounded up to 525.
  expect(clicks).toEqual([
    525, 6562, 65_617, 656_168, 5_905_512, 13_123_360, 52_591_864, 504_461_943, 50_131_233_596, 71_653_543_308,
    196_325_459_318, 771_653_543_308, 1_574_803_149_607, 5_643_044_619_423, 7_742_782_152_231, 32_808_398_950_132,
  ])
})

// The 525th click reaches the first mark, and the next is at 6,562, which leaves 6,037. Past the
// last mark there is no `to` and nothing left to walk.
test.each([
  [0, undefined, 'Down the street', 525],
  [524, undefined, 'Down the street', 1],
  [525, 'Down the street', 'Across town', 6037],
  [6e16, 'Alpha Centauri', undefined, 0],
])('after %d clicks, the trip is between %s and %s', (steps, from, to, left) => {
  const trip = tripProgress(steps)
  expect([trip.from?.name, trip.to?.name, trip.clicksToGo]).toEqual([from, to, left])
})

// The unit is chosen before rounding, so 999,999.6 km still reads as plain kilometres. Millions
// have one decimal below ten million and none from there on.
test.each([
  [0.3048, '305 m'],
  [1234.5, '1,235 km'],
  [999_999.6, '1,000,000 km'],
  [3_840_000, '3.8 million km'],
  [38_200_000, '38 million km'],
])('%d km reads %s', (km, text) => expect(distanceText(km)).toBe(text))

test('finds the milestones that were passed, and their places on the lane', () => {
  // The marks at 525 and 6,562 clicks lie between the two counts. A count that goes down crosses
  // nothing.
  expect(milestonesCrossed(500, 7000).map(({ name }) => name)).toEqual(['Down the street', 'Across town'])
  expect(milestonesCrossed(7000, 500)).toEqual([])
  // On the scale from 10 metres, the Moon is at 7.585 of 15.616 powers of ten.
  expect(lanePosition(384_400)).toBeCloseTo(0.486, 3)
  // Zero is raised to the start of the scale first, as its logarithm would be minus infinity.
  expect(lanePosition(0)).toBe(0)
})

// Reaching a threshold already opens the next level: 10 clicks complete level 1 and start level 2.
test.each([
  [9, 1, 0, 10],
  [10, 2, 10, 25],
  [1000, 8, 1000, 2500],
])('%d clicks are level %d', (life, level, from, to) => expect(clickLevel(life)).toMatchObject({ level, from, to }))

test('clicks at most 1.5 seconds apart count as a row, and the milestones of a row are called out', () => {
  const four = { n: 4, at: 0 }
  // A gap of exactly 1,500 ms continues the row; one millisecond more starts again at 1.
  expect([nextStreak(four, 1500).n, nextStreak(four, 1501).n, nextStreak(NO_STREAK, 5).n]).toEqual([5, 1, 1])
  // Above 1,000, only whole thousands are called out.
  expect([streakCall(1500), streakCall(2000)]).toEqual([null, '2,000 in a row'])
  // 200 of the 1,000 presses between the two marks are done, hence 0.2.
  expect(streakProgress(1200)).toEqual({ from: 1000, to: 2000, at: 0.2 })
  expect(streakProgress(10)).toEqual({ from: 10, to: 25, at: 0 })
})

test('badges and the number of clicks are read from storage, or worked out if they are missing', () => {
  // An unknown id is dropped, while a known one is kept even if the clicks would not earn it.
  expect(readBadges('["odd","fast"]', 0)).toEqual(['fast'])
  expect(readBadges(null, 150)).toEqual(['first', 'c100'])
  // The fallback is one less than the stored serial number, so 41 gives 40. A negative count is
  // refused in the same way as a missing one, and a fraction is rounded down.
  expect([readLife(null, '41'), readLife('-3', '41'), readLife('7.9', '41')]).toEqual([40, 40, 7])
})

// 90,061 seconds are a day, an hour and 61 seconds; the rest below an hour is not shown beside
// days.
test.each([
  [59, 'under a minute left'],
  [3600, '1 hour left'],
  [90_061, '1 day 1 hour left'],
  [Number.NaN, 'under a minute left'],
])('%d seconds are shown as "%s"', (seconds, text) => expect(timeLeftText(seconds)).toBe(text))

test('writes ordinal numbers and small sums of money', () => {
  expect([11, 21, 22, 23, 111].map(ordinalText)).toEqual(['11th', '21st', '22nd', '23rd', '111th'])
  expect([0, 1234.5, 0.0012, 0.001, 1.2e-7].map(usdText)).toEqual([
    '$0',
    '$1,234.50',
    '$0.0012',
    '$0.001',
    '$0.00000012',
  ])
  // One in a thousand would round to 0%, so it is raised to 3. No clicks show no bar.
  expect([barPercent(1, 1000), barPercent(0, 1000)]).toEqual([3, 0])
})

/**
 * The cast lets a case give only the fields of `mine` that matter to it.
 */
const race = (mine: object | undefined, ...standing: [string, number][]) =>
  ({ week: { left: 1 }, clicks: 0, standing: standing.map(([word, n]) => ({ word, n })), mine }) as Parameters<
    typeof raceYouLine
  >[0]

// The cases cover an empty week, a word without clicks, a lone leader found despite its capitals,
// a tie at the top, and a word whose place and gap come from `mine`.
test.each([
  [race(undefined), 'gm', 'Nobody has clicked this week. The first click leads.'],
  [race(undefined, ['hi', 4]), 'gm', 'gm has no clicks this week. hi leads with 4.'],
  [race(undefined, ['GM', 4]), 'gm', 'GM leads this week, with nobody else in it yet.'],
  [race(undefined, ['gm', 4], ['hi', 4]), 'gm', 'gm leads this week by 0 clicks: level, and it got there first.'],
  [
    race({ word: 'gm', n: 3, place: 3, behind: 12 }, ['wagmi', 15]),
    'gm',
    'gm is 3rd this week, 12 clicks behind wagmi.',
  ],
])("says how the user's word stands in the race of the week (case %#)", (answer, word, line) =>
  expect(raceYouLine(answer, word)).toBe(line),
)

test('says which of two words leads', () => {
  // The loser is passed first, to show that the order of the arguments does not decide the leader.
  expect(headToHeadLine({ word: 'a', n: 1 }, { word: 'b', n: 2 })).toBe('b leads a by 1 click.')
  expect(headToHeadLine({ word: 'a', n: 0 }, { word: 'b', n: 0 })).toBe('Neither a nor b has a click this week.')
})
