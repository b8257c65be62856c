// The buildings that grow by themselves on zoned tiles. Each covers a square of tiles, and looks like the era in which
// it was built.
import type { ByEra } from './calendar.ts'

/**
 * Describes what can grow on each of the nine zone codes with a density, one entry for each pair
 * of zone and building size. An entry joins the footprint to figures and names that are picked by
 * era, and the names then by variant. Two sizes of one zone share the same `zone`, so a building's
 * `kind` alone does not tell which entry it came from; its size is needed too.
 */
export interface ZoneBuilding {
  /** The short zone code, such as "R1". Buildings that grow from this entry have it as their `kind`. */
  zone: string
  /**
   * The same zone as a number, the index of `zone` in ZONE_CODES: "R3" is 3 and "I1" is 7. The two
   * have to agree, because `stand` finds an entry by `zone` but writes `z` into the city's zone
   * map for the cells around the building it placed.
   */
  z: number
  /**
   * Side of the square in tiles, so 3 covers 9 tiles. `cap` counts for the whole building, not for
   * a tile: the large R3 of the last era holds 2000 on its 9 tiles, about 222 on each.
   */
  size: number
  /**
   * Has to equal the length of the list of names in each of the four eras. With a higher number,
   * the last variants would have no name; with a lower one, the last names would lie beyond the
   * count.
   */
  variants: number
  /** How many residents or jobs the building holds, by the era in which it is built. */
  cap: ByEra
  /** By era, then by variant. */
  names: ByEra<readonly string[]>
}

/**
 * Sorted by zone code, and within a zone from the smaller size to the larger. `stand` relies on
 * the second order: it takes the last entry of a zone as its biggest building, so "R3" in era 0
 * gives the 3 by 3 one with room for 450, not the 2 by 2 one with 200. An entry added out of order
 * would change what it builds. R3 and C3 start at size 2 and I3 has size 3 alone, so those zones
 * have no building for a single tile. The landfill, code 10, has no entry.
 */
export const ZONE_BUILDINGS: readonly ZoneBuilding[] = [
  {
    zone: 'R1',
    z: 1,
    size: 1,
    variants: 3,
    cap: [6, 8, 10, 12],
    names: [
      ['Farmhouse', 'Clapboard cottage', 'Queen Anne house'],
      ['Bungalow', 'Foursquare house', 'Craftsman cottage'],
      ['Ranch house', 'Split-level', 'Cape Cod house'],
      ['Modern house', 'Small townhouse', 'Duplex'],
    ],
  },
  {
    zone: 'R1',
    z: 1,
    size: 2,
    variants: 1,
    cap: [20, 26, 32, 40],
    names: [['Homestead'], ['Country house'], ['Ranch estate'], ['Townhouse row']],
  },
  {
    zone: 'R2',
    z: 2,
    size: 1,
    variants: 2,
    cap: [24, 30, 36, 44],
    names: [
      ['Brick rowhouse', 'Boarding house'],
      ['Brownstone', 'Walk-up'],
      ['Fourplex', 'Garden apartment'],
      ['Townhouses', 'Small condo'],
    ],
  },
  {
    zone: 'R2',
    z: 2,
    size: 2,
    variants: 2,
    cap: [90, 120, 150, 180],
    names: [
      ['Row of brick houses', 'Large boarding house'],
      ['Walk-up apartments', 'Brownstone row'],
      ['Garden apartments', 'Courtyard apartments'],
      ['Condos', 'Loft building'],
    ],
  },
  {
    zone: 'R3',
    z: 3,
    size: 2,
    variants: 2,
    cap: [200, 320, 480, 640],
    names: [
      ['Tenement', 'Tenement block'],
      ['Apartment block', 'Apartment hotel'],
      ['Slab tower', 'Apartment tower'],
      ['Glass tower', 'Condo tower'],
    ],
  },
  {
    zone: 'R3',
    z: 3,
    size: 3,
    variants: 1,
    cap: [450, 800, 1300, 2000],
    names: [['Grand hotel'], ['Apartment court'], ['Tower block'], ['Residential supertall']],
  },
  {
    zone: 'C1',
    z: 4,
    size: 1,
    variants: 3,
    cap: [4, 5, 6, 8],
    names: [
      ['General store', 'Saloon', 'Barbershop'],
      ['Corner store', 'Filling station', 'Café'],
      ['Diner', 'Gas station', 'Barber shop'],
      ['Coffee shop', 'Convenience store', 'Nail salon'],
    ],
  },
  {
    zone: 'C1',
    z: 4,
    size: 2,
    variants: 1,
    cap: [16, 20, 26, 32],
    names: [['Livery stable'], ['Motor garage'], ['Motel'], ['Drive-through']],
  },
  {
    zone: 'C2',
    z: 5,
    size: 1,
    variants: 1,
    cap: [20, 26, 32, 40],
    names: [['Brick commercial block'], ['Small office building'], ['Modern office'], ['Glass office']],
  },
  {
    zone: 'C2',
    z: 5,
    size: 2,
    variants: 2,
    cap: [70, 100, 130, 160],
    names: [
      ['Commercial block', 'Hotel'],
      ['Department store', 'Office building'],
      ['Supermarket', 'Strip mall'],
      ['Big-box store', 'Glass offices'],
    ],
  },
  {
    zone: 'C3',
    z: 6,
    size: 2,
    variants: 1,
    cap: [200, 300, 420, 520],
    names: [['Ten-story office building'], ['Art deco tower'], ['Modernist tower'], ['Glass tower']],
  },
  {
    zone: 'C3',
    z: 6,
    size: 3,
    variants: 1,
    cap: [450, 700, 1000, 1400],
    names: [['Exchange building'], ['Skyscraper'], ['Office complex'], ['Supertall']],
  },
  {
    zone: 'I1',
    z: 7,
    size: 1,
    variants: 2,
    cap: [10, 12, 12, 12],
    names: [
      ['Smithy', 'Barn'],
      ['Workshop', 'Small warehouse'],
      ['Auto shop', 'Machine shop'],
      ['Maker space', 'Print shop'],
    ],
  },
  {
    zone: 'I1',
    z: 7,
    size: 2,
    variants: 1,
    cap: [36, 42, 48, 52],
    names: [['Sawmill'], ['Warehouse'], ['Truck depot'], ['Logistics shed']],
  },
  {
    zone: 'I2',
    z: 8,
    size: 2,
    variants: 2,
    cap: [80, 100, 110, 110],
    names: [
      ['Textile mill', 'Brewery'],
      ['Sawtooth factory', 'Bottling plant'],
      ['Assembly plant', 'Cannery'],
      ['Electronics plant', 'Food plant'],
    ],
  },
  {
    zone: 'I2',
    z: 8,
    size: 3,
    variants: 1,
    cap: [180, 220, 250, 260],
    names: [['Foundry'], ['Factory works'], ['Parts plant'], ['Clean tech plant']],
  },
  {
    zone: 'I3',
    z: 9,
    size: 3,
    variants: 2,
    cap: [400, 480, 520, 520],
    names: [
      ['Ironworks', 'Mill complex'],
      ['Steelworks', 'Chemical works'],
      ['Refinery', 'Steel mill'],
      ['Chip fab', 'Battery plant'],
    ],
  },
]
