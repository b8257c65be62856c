// The ordinances that the council can switch on and off, in the order in which they are always listed.
import type { Era } from './calendar.ts'

/**
 * Holds the fixed table of ordinances and an index over it by id. Each entry carries its own
 * conditions, the first era and in some cases the charter, together with its monthly price and its
 * texts. ORDINANCES gives the order for lists, and ORDINANCE_BY_ID is built from it once at load,
 * so both lead to the same entry objects and a new ordinance needs adding only to the array.
 */
export interface Ordinance {
  /**
   * The key in ORDINANCE_BY_ID, so it has to be unique: of two entries with the same id, the map
   * would keep only the later one, while the array would still list both.
   */
  id: string
  /** The first era in which the ordinance may be switched on. */
  era: Era
  name: string
  /**
   * Tells the effect in words only. The entry has no field for the strength of the effect, so a
   * figure such as "a fifth less water" has to be kept in step with the rule by hand.
   */
  about: string
  /** Dollars a month: `base`, plus `perK` for every thousand people. Below 0, the ordinance brings in money. */
  base: number
  /**
   * At 12 thousand people, the brigade costs 5 + 3 * 12 = 41 dollars a month, while gambling comes
   * to 0 - 25 * 12 = -300, which is an income of 300.
   */
  perK: number
  /** 2: only under the new charter. */
  charter?: 2
}

/**
 * The entries without `charter` come first, by rising era, and then those of the new charter start
 * again at era 0. The array as a whole is therefore not sorted by era, and a search for what an
 * era allows must check each entry instead of stopping at the first later one.
 */
export const ORDINANCES: readonly Ordinance[] = [
  {
    id: 'brigade',
    era: 0,
    base: 5,
    perK: 3,
    name: 'Volunteer fire brigade',
    about: 'Fewer fires break out.',
  },
  {
    id: 'watch',
    era: 0,
    base: 5,
    perK: 3,
    name: 'Neighborhood watch',
    about: 'A little less crime everywhere.',
  },
  {
    id: 'clinics',
    era: 0,
    base: 10,
    perK: 5,
    name: 'Free clinics',
    about: 'Better health across the city.',
  },
  {
    id: 'literacy',
    era: 0,
    base: 10,
    perK: 4,
    name: 'Reading campaign',
    about: 'Better education across the city.',
  },
  {
    id: 'conserve',
    era: 1,
    base: 10,
    perK: 3,
    name: 'Water conservation',
    about: 'The city uses a fifth less water.',
  },
  {
    id: 'tourism',
    era: 1,
    base: 20,
    perK: 5,
    name: 'Tourism promotion',
    about: 'Visitors come to shop: more commercial demand.',
  },
  {
    id: 'gambling',
    era: 1,
    base: 0,
    perK: -25,
    name: 'Legalized gambling',
    about: 'Brings in money, and some crime with it.',
  },
  {
    id: 'cleanair',
    era: 2,
    base: 20,
    perK: 6,
    name: 'Clean air act',
    about: 'Industry smokes a third less, and wants to come a little less.',
  },
  {
    id: 'parking',
    era: 2,
    base: 0,
    perK: -15,
    name: 'Parking fines',
    about: 'Brings in money; shoppers grumble a little.',
  },
  {
    id: 'smoke',
    era: 2,
    base: 10,
    perK: 3,
    name: 'Smoke detectors',
    about: 'Far fewer fires.',
  },
  {
    id: 'recycle',
    era: 3,
    base: 15,
    perK: 4,
    name: 'Recycling program',
    about: 'A fifth less garbage.',
  },
  {
    id: 'efficiency',
    era: 3,
    base: 15,
    perK: 4,
    name: 'Energy efficiency',
    about: 'The city uses 15% less power.',
  },
  {
    id: 'festivals',
    era: 0,
    base: 10,
    perK: 4,
    charter: 2,
    name: 'Civic festivals',
    about: 'Parades, fairs and holidays: less boredom.',
  },
  {
    id: 'curfew',
    era: 0,
    base: 5,
    perK: 1,
    charter: 2,
    name: 'Curfew',
    about: 'Far fewer riots, but people resent it: more boredom.',
  },
  {
    id: 'snow',
    era: 0,
    base: 5,
    perK: 1,
    charter: 2,
    name: 'Snow brigade',
    about: 'Blizzards close fewer roads and bring down fewer lines.',
  },
  {
    id: 'firebreaks',
    era: 0,
    base: 5,
    perK: 1,
    charter: 2,
    name: 'Firebreaks',
    about: 'Wildfires spread less far.',
  },
  {
    id: 'levees',
    era: 1,
    base: 10,
    perK: 2,
    charter: 2,
    name: 'Flood levees',
    about: 'Floods do far less harm.',
  },
  {
    id: 'sirens',
    era: 2,
    base: 5,
    perK: 1,
    charter: 2,
    name: 'Storm sirens',
    about: 'Tornadoes take fewer buildings: people get out of the way.',
  },
  {
    id: 'codes',
    era: 2,
    base: 10,
    perK: 2,
    charter: 2,
    name: 'Building codes',
    about: 'Earthquakes bring down far fewer buildings.',
  },
  {
    id: 'cooling',
    era: 3,
    base: 5,
    perK: 2,
    charter: 2,
    name: 'Cooling centers',
    about: 'Heat waves pass with less trouble.',
  },
]

/**
 * Looking up an id that is not in the table gives undefined, as the type says, so callers have to
 * handle that case.
 */
export const ORDINANCE_BY_ID: ReadonlyMap<string, Ordinance> = new Map(ORDINANCES.map((one) => [one.id, one]))
