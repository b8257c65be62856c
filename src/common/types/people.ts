// How people of the network are shown.

/** A user number and whose it is. */
export interface NumberHolder {
  n: number
  /** The address that holds the number's piece. */
  at: string
  /** The addresses of the identities that may use the number as theirs. */
  ids: string[]
}

/** What the reader knows about the person with a certain address. */
export interface FaceEntry {
  /** Picture reference: "ord://…", "b://…" or a web address. */
  p?: string
  /** Name. */
  n?: string
  /** Handle. */
  h?: string
  /** The picture is a collectible that the person holds. */
  q?: 1
  /** The rarity of that collectible. */
  r?: Tier
  /** Badge. */
  v?: 1 | 2
}

/** By address. */
export type Faces = ReadonlyMap<string, FaceEntry>

export type Tier = 'common' | 'uncommon' | 'rare' | 'epic' | 'legendary' | 'exotic'

/** The frame of a picture that is a collectible. */
export interface FaceRing {
  tier: Tier | null
}

/** One of the user's wallets, with the name and picture that other people see. */
export interface FaceSummary {
  sourceId: string
  /** The wallet's label. */
  nickname: string
  address: string | null
  handle: string | null
  name: string | null
  /** User numbers, ascending. */
  numbers: number[]
  /** A picture address that can be loaded. */
  pic: string | null
  /** Twetch user number. */
  twetch: number | null
  ring?: FaceRing
  badge?: 1 | 2
}
