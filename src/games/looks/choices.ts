// What an avatar can be made of: codes with the names that people choose by, and the palettes. Don't add or move
// colours, since that can change the looks that `defaultAvatarLook` makes up.

type Choices = Readonly<Record<string, string>>

/**
 * The keys are what a look stores, and the values are only labels. `normalizeAvatarLook` turns a
 * key that isn't in this object into 'short', so renaming a key changes the saved looks that use
 * it. `as const satisfies` checks the labels but keeps the exact keys, from which `AvatarLook`
 * takes its types.
 */
export const HAIR_STYLES = {
  none: 'Bald',
  buzz: 'Buzz cut',
  short: 'Short',
  side: 'Side part',
  spiky: 'Spiky',
  curly: 'Curly top',
  afro: 'Afro',
  bob: 'Bob',
  bangs: 'Bangs',
  long: 'Long',
  wavy: 'Long waves',
  ponytail: 'Ponytail',
  bun: 'Top bun',
  pigtails: 'Pigtails',
  braids: 'Braids',
  mohawk: 'Mohawk',
} as const satisfies Choices

export const BEARD_STYLES = {
  none: 'None',
  stubble: 'Stubble',
  mustache: 'Mustache',
  goatee: 'Goatee',
  full: 'Full beard',
} as const satisfies Choices

export const GLASSES_STYLES = {
  none: 'None',
  round: 'Round',
  square: 'Square',
  sun: 'Sunglasses',
  cat: 'Cat-eye',
} as const satisfies Choices

/**
 * `defaultAvatarLook` picks a hat colour but no hat, so the looks that it makes up end with
 * 'none'.
 */
export const HAT_STYLES = {
  none: 'None',
  cap: 'Ball cap',
  beanie: 'Beanie',
  cowboy: 'Cowboy hat',
  bucket: 'Bucket hat',
  headband: 'Headband',
  bow: 'Bow',
  santa: 'Santa hat',
} as const satisfies Choices

export const TOP_STYLES = {
  tee: 'T-shirt',
  stripe: 'Striped tee',
  tank: 'Tank top',
  hoodie: 'Hoodie',
  sweater: 'Sweater',
  button: 'Button-up',
  jacket: 'Jacket',
  dress: 'Dress',
} as const satisfies Choices

export const BOTTOM_STYLES = {
  jeans: 'Jeans',
  pants: 'Pants',
  shorts: 'Shorts',
  skirt: 'Skirt',
  leggings: 'Leggings',
} as const satisfies Choices

export const SHOE_STYLES = { sneakers: 'Sneakers', boots: 'Boots', slides: 'Slides' } as const satisfies Choices

export const EYE_SHAPES = {
  round: 'Round',
  almond: 'Almond',
  lashes: 'Lashes',
  sleepy: 'Sleepy',
  happy: 'Happy',
} as const satisfies Choices

/**
 * Here 'none' is a choice like the others: a missing or unknown value becomes 'natural'.
 */
export const BROW_STYLES = {
  natural: 'Natural',
  thin: 'Thin',
  thick: 'Thick',
  arched: 'Arched',
  none: 'None',
} as const satisfies Choices

export const MOUTH_STYLES = {
  smile: 'Smile',
  grin: 'Grin',
  neutral: 'Neutral',
  smirk: 'Smirk',
  open: 'Laughing',
} as const satisfies Choices

/**
 * The third tone, '#f1c4a0', stands in when a look has no valid skin colour. `defaultAvatarLook`
 * picks by position: a random 0.37 gives index 3 of these ten, so the length matters as much as
 * the order.
 */
export const SKIN_TONES = [
  '#ffe4d2',
  '#f9d5bc',
  '#f1c4a0',
  '#e3ac85',
  '#d49a6a',
  '#c0855a',
  '#a56c45',
  '#8a5533',
  '#6c3f24',
  '#4b2a18',
] as const

/** Natural hair colours come first. */
export const HAIR_COLORS = [
  '#1b1512',
  '#3b2519',
  '#5a3a22',
  '#7a5230',
  '#a8743f',
  '#c99a5b',
  '#e3c27e',
  '#f1e1b0',
  '#b54a26',
  '#d96b2b',
  '#8e8e93',
  '#e9e7e3',
  '#e86aa8',
  '#7b5cd6',
  '#3d8fe0',
  '#38b37a',
] as const
/**
 * Indexes 0 to 9, up to '#d96b2b'. `defaultAvatarLook` picks from these, so a colour inserted
 * among them would push the last one out.
 */
export const NATURAL_HAIR_COLORS = HAIR_COLORS.slice(0, 10)

/** For hats, tops, bottoms and shoes. */
export const CLOTH_COLORS = [
  '#111114',
  '#f4f2ee',
  '#8e9196',
  '#c8202a',
  '#e8742c',
  '#f4c430',
  '#3aa04a',
  '#1f6f5c',
  '#2a6ad0',
  '#1d2f5e',
  '#6b3fa0',
  '#e86aa8',
  '#7a4a2a',
  '#c8a06a',
  '#5a6b3a',
  '#7a1f2e',
] as const

/**
 * The first colour stands in when a look has no valid eye colour.
 */
export const EYE_COLORS = [
  '#4a2c16',
  '#6b4423',
  '#2f6f9f',
  '#5f8fbf',
  '#3f7f4f',
  '#8a8a5a',
  '#5a5a66',
  '#7b5cd6',
] as const

/** The empty text means no lip colour. */
export const LIP_COLORS = ['', '#c96a6a', '#d94a6a', '#a8243a', '#7a3a5a', '#e8a0a8'] as const
