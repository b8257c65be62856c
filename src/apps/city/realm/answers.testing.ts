// Made-up nations and clans for the stage. ?clan=none|leader and ?mode=hard|peace show the player's clan and
// nation in another state.
import { IDENTITY } from '../../../../test/samples.ts'

/**
 * Read once when the module loads, so another state needs a page load with another query.
 */
const wanted = new URLSearchParams(location.search)
/**
 * Without the parameter this is null, and the player is an officer of the clan.
 */
const clan = wanted.get('clan')
/**
 * The value is passed on unchecked, so a misspelled mode ends up in the nation as it was typed.
 */
const mode = wanted.get('mode') ?? 'geo'

const flagOf = (field: string, colors: string[], emblem?: string, emblemColor?: string) => ({
  field,
  colors,
  emblem,
  emblemColor,
})

/**
 * The player's own nation, as the entry for IDENTITY below uses it. It is the only nation that
 * follows the mode in the address; the others keep a fixed one.
 */
export const JUNIPER = {
  name: 'Juniper Union',
  motto: 'Many towns, one well',
  capital: '700000.12',
  color: null,
  mode,
  flag: flagOf('hoist', ['#1f4e9c', '#ffffff', '#1e7b3c'], 'sun', '#f2c230'),
}

const TAMAR = {
  name: 'Free State of Tamar Bay',
  motto: 'The tide keeps the books',
  capital: '783.0',
  color: null,
  mode: 'geo',
  flag: flagOf('border', ['#0f7c7c', '#f2c230'], 'moon', '#ffffff'),
}

/**
 * The last parameter holds seats, cities and people, in that order. For example, [2, 3, 17_642]
 * gives the seats [0, 1], 3 cities and 17,642 people. Seats are numbered from 0 in each entry, so
 * different entries share seat numbers.
 */
const entry = (addr: string, number: number, name: string, title: string, nation: object, many: number[]) => {
  const [seats = 0, cities, people] = many
  return { addr, number, name, title, nation, seats: Array.from({ length: seats }, (_, at) => at), cities, people }
}

const plain = (name: string, flag: object) => ({ name, motto: null, capital: null, color: null, mode: 'peace', flag })

/**
 * Three entries are written out and six are generated, nine in all. The generated ones run from
 * 1Other0 with number 88 to 1Other5 with number 93, and their nations are numbered 1 to 6.
 */
const NATIONS = [
  {
    ...entry('1Tomas', 77, 'Tomas', 'president', TAMAR, [11, 14, 208_114]),
    clan: { tag: 'TIDE', color: '#118ab2' },
  },
  entry(IDENTITY.address, 203, 'Lena', 'governor', JUNIPER, [2, 3, 17_642]),
  entry(
    '1Juno',
    1204,
    'Juno',
    'governor',
    plain('Copper League', flagOf('diagonal', ['#e8702a', '#14213d'], 'diamond')),
    [4, 5, 46_020],
  ),
  ...Array.from({ length: 6 }, (_, at) =>
    entry(
      `1Other${at}`,
      88 + at,
      'Kofi',
      'mayor',
      plain(`Republic of Wren Hollow ${at + 1}`, flagOf('canton', ['#7a1e2c', '#ffffff'])),
      [1, 1, 2_904],
    ),
  ),
]

const city = (parcel: string, name: string, pop: number, year: number) => ({ parcel, name, pop, year })

/**
 * The detailed answer for the same player as the first entry in NATIONS, so address, number, name,
 * nation and people must agree with it. The part of each city's parcel before the dot is one of
 * the two seats, and the first city is the nation's capital.
 */
const THEIRS = {
  addr: '1Tomas',
  number: 77,
  name: 'Tomas',
  picture: null,
  nation: TAMAR,
  realm: {
    deeds: 40,
    people: 208_114,
    seats: [783, 754],
    cities: [
      city('783.0', 'Tamar Bay', 22_904, 1957),
      city('783.4', 'Rook Harbor', 61_077, 2003),
      city('754.2', 'Pell Quay', 18_320, 1957),
      city('754.7', 'Larchwick', 4_118, 1914),
    ],
  },
  head: {
    title: 'president',
    popularity: 83,
    power: 1_906,
    treasury: 1_240_300,
    troops: 900,
    next: null,
    raids: { won: 31, lost: 4, held: 58, fell: 2 },
  },
}

/**
 * Shared by the list of clans and the clan's own page, so that both show the same tag, color and
 * points. The list adds a member count of 12, while the page names only four people.
 */
const VYK = { id: 'vyk', tag: 'VYK', color: '#06d6a0', name: 'Night Shift Builders', open: false, points: 1_840 }
const CLANS = [
  { ...VYK, members: 12 },
  { id: 'tide', tag: 'TIDE', color: '#118ab2', name: 'The Tide Office', open: true, members: 31, points: 1_212 },
  { id: 'owl', tag: 'OWL', color: '#ffd166', name: 'Owls of the Old Mill', open: true, members: 4, points: 640 },
]
const person = (addr: string, name: string) => ({ addr, name, number: null })
/**
 * Swaps the roles of the player and Juno, so the clan has exactly one leader in either state.
 */
const isLeader = clan === 'leader'

/**
 * Maps request paths to their answers. With clan=none only the player's standing changes; the clan
 * and its talk can still be read. With mode=hard the party is also open and the player holds
 * arbiter seat 1. Of the player's 11 deeds the first seven, at 0 to 6, are locked, which leaves
 * four. LAMP is the only tag with an answer here.
 */
export const REALM_ANSWERS = {
  '/api/vivevizu/nations': { nations: NATIONS },
  '/api/vivevizu/nation/1Tomas': THEIRS,
  '/api/vivevizu/party': { open: mode === 'hard', house: '02aa', referee: '03bb' },
  [`/api/vivevizu/party/locks/${IDENTITY.address}`]: {
    deeds: Array.from({ length: 11 }, (_, at) => ({ parcel: `812.${at}`, outpoint: `${at}`, locked: at < 7 })),
  },
  '/api/arbiters': { seats: [{ seat: 1, holder: mode === 'hard' ? IDENTITY.address : '1Oda' }] },
  '/api/clans': { clans: CLANS },
  [`/api/clans/of/${IDENTITY.address}`]: {
    clan: clan === 'none' ? null : { id: 'vyk' },
    invited: [],
    asked: [],
  },
  '/api/clans/tag/LAMP': { free: true },
  '/api/clans/vyk': {
    ...VYK,
    motto: 'We zone after dark',
    asks: [person('1Wren', 'Wren')],
    people: [
      { ...person('1Juno', 'Juno'), role: isLeader ? 'officer' : 'leader', points: 612 },
      { ...person(IDENTITY.address, 'Lena'), role: isLeader ? 'leader' : 'officer', points: 480 },
      { ...person('1Kofi', 'Kofi'), role: 'member', points: 301 },
      { ...person('1Rafi', 'Rafi'), role: 'member', points: 188 },
    ],
  },
  '/api/clans/vyk/talk': {
    lines: [
      {
        ...person('1Juno', 'Juno'),
        id: 1,
        text: 'Tamar Bay saved an hour ago with half its army away. Anybody awake?',
      },
      { ...person('1Kofi', 'Kofi'), id: 2, text: 'My tanks are still in training. Three weeks.' },
      { ...person(IDENTITY.address, 'Lena'), id: 3, text: 'I march at ten. Watch my airport for me.' },
    ],
  },
}
