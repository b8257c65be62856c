// What holds a zoned tile or a grown building back.

export const PROBLEMS = {
  none: 0,
  power: 1,
  water: 2,
  road: 3,
  crime: 4,
  pollution: 5,
  demand: 6,
  land: 7,
  traffic: 8,
} as const

/** What the player reads for each problem. */
export const PROBLEM_TEXTS = [
  '',
  'no power',
  'needs water',
  'no road within 3 tiles',
  'too much crime',
  'too much pollution',
  'no demand',
  'land value too low',
  'trips go nowhere: roads do not reach jobs or homes',
] as const
