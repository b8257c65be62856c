// Rooms and messages as the reader's chat gives them.

export interface ChatRoom {
  /** "global", "dm:<address>:<address>", "b:<TAG>" or "b:<TAG>/<channel>". */
  room: string
  kind: 'dm' | 'board'
  name?: string | null
  /** The other person of a direct room. */
  other?: string | null
  otherName?: string | null
  otherNumber?: number | null
  otherHandle?: string | null
  otherPfp?: string | null
  otherPub?: string | null
  unread?: number
  last?: { ts: number; body: string; enc: string; mine?: boolean }
}

export interface ChatMessage {
  /** Rises over all rooms. */
  id: number
  /** 32 hex digits. */
  mid: string
  room: string
  /** null for an anonymous message, like `pub`. */
  from: string | null
  pub: string | null
  name: string | null
  number: number | null
  /** Unix seconds. */
  ts: number
  body: string
  /** "1" when the body is a sealed box. */
  enc: string
  anon?: boolean
  pfp?: string | null
  /** Whether the picture is a collectible, and its rarity. */
  pq?: 1
  pr?: string
}

/** A direct room with somebody. */
export interface DirectRoom {
  room: string
  /** Their address, or what was asked for. */
  other: string
  otherName: string | null
  /** null until they have signed in once: nothing can be sealed for them yet. */
  otherPub: string | null
}
