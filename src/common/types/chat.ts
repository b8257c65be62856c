// Rooms and messages as the reader's chat gives them.

export interface ChatRoom {
  /** "global", "dm:<address>:<address>", "b:<TAG>" or "b:<TAG>/<channel>". */
  room: string
  kind: 'dm' | 'board'
  name?: string | null
  /** The server's or group's tag. */
  slug?: string | null
  private?: boolean
  /** A group that a user made. */
  group?: boolean
  /** The user owns this server or group. */
  mine?: boolean
  /** false while the room has no key: its messages are not encrypted then. */
  sealed?: boolean
  /** Until when the room is muted, in Unix seconds; 0 means for ever. */
  mutedUntil?: number | null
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

/** A file that came with a message. */
export interface ChatFile {
  /** "chat/<32 hex>.<ending>" */
  ref: string
  mime: string
  /** The name that the sender's file had. */
  orig: string | null
}

export interface ChatMessage {
  /** Newer messages have a higher id, even across rooms. */
  id: number
  /** 32 hex digits. */
  mid: string
  room: string
  /** The sender's address; null if somebody else wrote this anonymously. The same goes for their public key (`pub`). */
  from: string | null
  pub: string | null
  /** The sender's name in this server. */
  nick?: string
  name: string | null
  number: number | null
  /** Unix seconds. */
  ts: number
  body: string
  /** "1" if the body is encrypted. */
  enc: string
  anon?: boolean
  pfp?: string | null
  /** Set if the sender's picture (`pfp`) is a collectible. `pr` is its rarity. */
  pq?: 1
  pr?: string
  file?: ChatFile
  /** The picture in the message: "chat/<32 hex>.<ending>". */
  img?: string
  /** "/flags/<name>.png" */
  flagImage?: string
  flagName?: string
  /** Taken down, and no longer shown. */
  hidden?: boolean
  /** The sender has replaced this message with an encrypted copy. */
  moved?: boolean
  /** For each emoji, the addresses of the people who reacted with it. */
  reactions?: Record<string, string[]>
}

/** A room for the user and one other person. */
export interface DirectRoom {
  room: string
  /** The other person's address, or the name by which the user looked for them. */
  other: string
  otherName: string | null
  /**
   * The other person's public key. It is null until they have signed in for the first time; until then, nothing can be
   * encrypted for them.
   */
  otherPub: string | null
}

/** An entry in the list of all chat servers. */
export interface ChatServer {
  /** The server's tag, such as "TEA". */
  slug: string
  name: string | null
  description: string | null
  private: boolean
  /** The apps that show this server; if missing, all do. */
  apps?: string[]
  mine: boolean
  own: boolean
  member: boolean
}

/** Unix seconds until which a server or room is muted; 0 means for good, null or missing means not at all. */
interface Muting {
  mutedUntil?: number | null
}

export interface ServerPrefs extends Muting {
  hideMuted?: boolean
  showAll?: boolean
  dms?: boolean
  notify?: 'all' | 'mentions' | 'none'
}

export interface RoomPrefs extends Muting {
  followed?: boolean
}

export interface ChatPrefs {
  servers: ReadonlyMap<string, ServerPrefs>
  rooms: ReadonlyMap<string, RoomPrefs>
}

export interface ChatPerson {
  addr: string
  /** The address of their identity key, if that is a different one. */
  identity?: string
  name: string | null
  handle: string | null
  number: number | null
  pfp: string | null
  /** false if the network knows no key of this person, so that nothing can be encrypted for them. */
  signedIn?: boolean
}
