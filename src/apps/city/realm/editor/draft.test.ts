/*
 * Checks the pure functions behind the nation editor: what a draft begins with, when it can be
 * saved, and how its flag and selected colour stay consistent. The last table covers the warning
 * shown when the raid mode changes. City names on the device come from a stub, so no saved cities
 * are needed.
 */
import { expect, test } from 'vitest'
import type { RealmView } from '#games/nations/realm.ts'
import { capitalChoices, draftFields, draftFlag, EMBLEM_SLOT, newDraft, withEmblem, withField } from './draft.ts'
import { modeWarning } from './raid-modes.tsx'

const PLOTS = ['5.0', '5.1', '9.3']
/**
 * Only 9.3 has a city on the device, so 5.0 stays nameless and is not offered as a choice.
 */
const onDevice = (plot: string) => (plot === '9.3' ? { name: 'Gull Rest' } : null)

const realm = (part: Partial<RealmView> = {}): RealmView => ({
  addr: '1Ann',
  number: null,
  name: null,
  picture: null,
  nation: null,
  head: null,
  realm: { deeds: 3, seats: [5], people: 10, cities: [{ parcel: '5.1', name: 'Harbor End', pop: 10, year: 1890 }] },
  ...part,
})

test('a new nation has its first city as capital, and is named after it', () => {
  const choices = capitalChoices(realm(), PLOTS, onDevice)
  const draft = newDraft('1Ann', realm(), PLOTS, choices)
  expect(choices).toEqual([
    ['5.1', 'Harbor End'],
    ['9.3', 'Gull Rest'],
  ])
  // The first choice, 5.1, wins over the first plot, 5.0.
  expect([draft.capital, draft.isOtherPlot, draft.name]).toEqual(['5.1', false, expect.stringContaining('Harbor')])
  expect(new Set(draft.colors).size).toBe(3)
  // Without cities the capital falls back to the first plot. It is not among the choices, so it
  // counts as typed in; with no plots there is nothing to type.
  expect(newDraft('1Ann', null, PLOTS, [])).toMatchObject({ capital: '5.0', isOtherPlot: true })
  expect(newDraft('1Ann', null, [], [])).toMatchObject({ capital: null, isOtherPlot: false })
})

const draft = newDraft('1Ann', null, PLOTS, [])

test.each([
  [{ name: ' Free   Port ' }, 'Free Port'],
  [{ name: 'F' }, null],
  [{ name: 'F'.repeat(41) }, null],
  [{ name: 'Free Port', capital: '7.7' }, null],
  [{ name: 'Free Port', capital: null }, 'Free Port'],
])('a nation can only be saved with a valid name and capital: %o', (part, name) => {
  // Length is checked after spaces are collapsed and must be 2 to 40. A null capital is fine, but
  // 7.7 is not in PLOTS.
  expect(draftFields({ ...draft, ...part }, PLOTS)?.name ?? null).toBe(name)
})

test('a flag has as many colours as its pattern, and the selected colour is always one of them', () => {
  const three = { ...draft, field: 'h3' as const, slot: 2 }
  expect(draftFlag({ ...three, emblem: null }).colors).toHaveLength(3)
  const two = withField(three, 'h2')
  // 'h2' has slots 0 and 1, so slot 2 falls back to 0.
  expect([two.slot, draftFlag(two).colors.length]).toEqual([0, 2])
  const onEmblem = { ...three, emblem: 'sun' as const, slot: EMBLEM_SLOT }
  // The emblem's slot is 3, yet a smaller pattern leaves it alone; only removing the emblem resets
  // it.
  expect([withField(onEmblem, 'h2').slot, withEmblem(onEmblem, null).slot]).toEqual([EMBLEM_SLOT, 0])
})

test.each([
  ['geo', 'peace', true, /^Stepping back/],
  ['hard', 'geo', true, /^Stepping back/],
  ['geo', 'hard', true, /^Next, lock your deeds/],
  ['geo', 'hard', false, /^$/],
  [null, 'geo', true, /^$/],
] as const)(
  'changing the mode from %s to %s, with party mode open: %s, shows the right warning',
  (now, chosen, isOpen, warning) => {
    // `/^$/` matches only an empty string, so those rows require no warning at all.
    expect(modeWarning(now, chosen, isOpen)).toMatch(warning)
  },
)
