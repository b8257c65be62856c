/*
 * These tests pin the wording of the map's text lines and the merging of what the server sends.
 * Most cases build a `Facts` object with `factsWith`, pass it to `districtWords` or `regionWords`
 * and compare the lines, so the order of the lines is checked too. Ages are measured against a
 * faked clock that each test gets anew. The last two tests cover `mergeRunners` and `foundedFrom`,
 * whose results those lines are made of.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type District, DistrictShape } from '#games/land/district.ts'
import { whoLabel } from '#games/trail/who.ts'
import { type Facts, newFacts, realmsOf } from './facts.ts'
import { type FoundedRow, foundedFrom, NOTHING_FOUNDED } from './founded.ts'
import { groupBy, mergeRunners } from './people.ts'
import { districtWords, formatAgo, formatSatsShort, regionWords } from './words.ts'

// The faked time is in milliseconds and `NOW` is in seconds, but both are the same instant. Change
// them together, or the ages in the expected texts no longer hold.
beforeEach(() => vi.useFakeTimers({ now: 1_000_000_000_000 }))
afterEach(() => vi.useRealTimers())

const NOW = 1_000_000_000
const OFF = { land: false, skarn: false, world: false, ski: false }

/**
 * Builds facts about district 5 with only the land layer on. A `district` of null leaves the store
 * empty, as if nothing had been read. `change` is spread last, so it can replace the layers, the
 * tip or the founded plots.
 */
function factsWith(district: object | null, rows: FoundedRow[], change: Partial<Facts> = {}): Facts {
  const facts = newFacts({ ...OFF, land: true }, 'sat')
  if (district) facts.store.put([DistrictShape({ height: 5, ...district }) as District])
  return { ...facts, tip: 20_000, founded: foundedFrom([{ from: 0, count: 100, rows }], NOTHING_FOUNDED), ...change }
}

// A row is height, plots founded, plots of the user. Without a district record the total is
// unknown, so "of 5" is left out.
test.each([
  [{ parcels: 5 }, [[5, 3, 1]], '3 of 5 plots held, 1 yours', '#ffffff'],
  [{ parcels: 1 }, [[5, 1, 0]], '1 of 1 plot held', '#f0b81a'],
  [{ parcels: 1 }, [], '1 plot unclaimed', '#4aa860'],
  [null, [[5, 2, 0]], '2 plots held', '#f0b81a'],
  [null, [], 'Unclaimed', '#4aa860'],
] as [object | null, FoundedRow[], string, string][])(
  'a district with %o, of which %j is founded, reads "%s"',
  (district, rows, text, color) => {
    expect(districtWords(factsWith(district, rows), 5)[1]).toEqual({ k: 'land', text, color })
  },
)

test.each([
  [{ biome: 'dune sea', describe: 'Sand to the end.' }, 'District 5 · Sand to the end.'],
  [{ biome: 'dune sea', describe: 'Sand to the end.', lite: true }, 'District 5 · Dune Sea'],
  [{ terrain: 'pack ice' }, 'District 5 · Pack Ice'],
  [{}, 'District 5'],
  [null, 'District 5 · not read yet'],
])('a district with %o is called "%s"', (district, name) => {
  expect(districtWords(factsWith(district, [], { layers: OFF }), 5)).toEqual([{ k: 'name', text: name }])
})

// Ash holds the Seat of district 5 but lists land only in district 9, so its line comes after
// Elm's. Elm has the number 0, which must be shown as "#0" and not be taken for a missing number.
test('a district lists its nations, players and skiers, and who holds the Seat', () => {
  const nation = { name: 'Ash', motto: null, flag: null, capital: '5.3', color: '#112233', mode: 'peace' as const }
  const entry = {
    addr: '',
    number: null,
    name: 'Lena',
    picture: null,
    title: null,
    deeds: 0,
    cities: 0,
    people: 0,
    clan: null,
  }
  const realms = realmsOf([
    { ...entry, nation, seats: [5], lands: [[9, 1]] },
    { ...entry, nation: { ...nation, name: 'Elm', capital: null }, number: 0, seats: [], lands: [[5, 2]] },
  ])
  const skull = { addr: '1b', district: 5, t: NOW - 100, message: 'No.', number: 0 }
  const facts = factsWith(null, [], {
    realms,
    layers: { land: false, skarn: true, world: true, ski: true },
    runnersAt: groupBy([{ addr: '1abcdefg', district: 5, online: true, furthest: 412 }], () => 5),
    skullsAt: groupBy([skull], () => 5),
    skiersAt: groupBy([{ addr: '1c', handle: 'lio', best: 5 }], () => 5),
  })
  expect(districtWords(facts, 5).map(({ text }) => text)).toEqual([
    'District 5 · not read yet',
    'Elm (#0): 2 plots',
    'Ash (Lena): holds the Seat, its capital',
    '1abcde… is here now, 412 districts in',
    '☠ #0 fell here 2 min ago: “No.”',
    '⛷ $lio skied this far',
  ])
  // Ash is missing here because the region adds up listed land only and doesn't look at Seats.
  // Skiers have no line for a region, even with their layer on.
  expect(regionWords(facts, 5, 3).map(({ text }) => text)).toEqual([
    '9 districts, 4 to 39',
    'Elm (#0): 2 plots',
    '1 player: 1abcde…',
    '☠ 1 fell here, last: “No.”',
    'Tap to go closer',
  ])
})

test.each([
  [9_000, '9,000 sats'],
  [250_000, '250k sats'],
  [1_200_000, '1.2M sats'],
  [5_000_000, '5M sats'],
  [150_000_000, '1.500 BSV'],
  [200_000_000, '2 BSV'],
])('%d sats are "%s"', (sats, text) => expect(formatSatsShort(sats)).toBe(text))

// 36 hours is exactly 129,600 seconds, the first value that is told in days: 1.5 rounds up to 2.
test.each([
  [89, 'just now'],
  [100, '2 min ago'],
  [7_200, '2 h ago'],
  [36 * 3_600, '2 days ago'],
])('%d seconds ago is "%s"', (seconds, text) => expect(formatAgo(NOW - seconds)).toBe(text))

test('a player who is in two lists is shown once, and as online if one of them says so', () => {
  const [one, ...others] = mergeRunners(
    [{ addr: '1a', district: 3, kills: 2 }],
    [{ addr: '1a', district: 4, online: true }],
  )
  expect([one, others]).toEqual([{ addr: '1a', district: 4, kills: 2, online: true }, []])
  expect(whoLabel({ addr: '1a', number: 0 })).toBe('#0')
})

// Null rows stand for a page that failed. Districts 0 to 4 keep their old counts, while 5 to 9
// were read again, so the 3 plots in district 7 are gone.
test('if some of the founded plots cannot be read, what was known about them is kept', () => {
  const before = foundedFrom(
    [
      {
        from: 0,
        count: 10,
        rows: [
          [2, 5, 1],
          [7, 3, 0],
        ],
      },
    ],
    NOTHING_FOUNDED,
  )
  const after = foundedFrom(
    [
      { from: 0, count: 5, rows: null },
      { from: 5, count: 5, rows: [[9, 1, 1]] },
    ],
    before,
  )
  expect([...after.founded]).toEqual([0, 0, 5, 0, 0, 0, 0, 0, 0, 1])
  expect(after.own).toEqual([2, 9])
})
