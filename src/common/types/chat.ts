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
  /** The user holds this server or group. */
  mine?: boolean
  /** false until its channels have a key; missing counts as sealed. */
  sealed?: boolean
  /** Unix seconds; 0 means for good. */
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
  /** Rises across all rooms. */
  id: number
  /** 32 hex digits. */
  mid: string
  room: string
  /** null for an anonymous message, like `pub`. */
  from: string | null
  pub: string | null
  /** The sender's name in this server. */
  nick?: string
  name: string | null
  number: number | null
  /** Unix seconds. */
  ts: number
  body: string
  /** "1" when the body is a sealed box. */
  enc: string
  anon?: boolean
  pfp?: string | null
  /** The picture (`pfp`) is a collectible. `pr` is its rarity. */
  pq?: 1
  pr?: string
  file?: ChatFile
  /** A picture, written like `file.ref`. */
  img?: string
  /** "/flags/<name>.png" */
  flagImage?: string
  flagName?: string
  /** Taken down, and no longer shown. */
  hidden?: boolean
  /** The sender has moved this message into a sealed copy. */
  moved?: boolean
  /** Emoji → addresses. */
  reactions?: Record<string, string[]>
}

/** A direct room with somebody. */
export interface DirectRoom {
  room: string
  /** Their address, or the name that was asked for. */
  other: string
  otherName: string | null
  /** null until they have signed in once: nothing can be sealed for them yet. */
  otherPub: string | null
}

/** A server, as the list of all servers has it. */
export interface ChatServer {
  /** In capitals, except for groups. */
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
  /** false: the network knows no key of theirs, so nothing can be sealed for them yet. */
  signedIn?: boolean
}
