// What the chat keeps: servers and groups, messages, keys, settings. Tests read the books here, and drop the live
// stream.
import type { ChatMessage } from '#common/types/chat.ts'
import type { Tell } from '../../../event-stream.ts'

interface Channel {
  /** The number of its newest key; 0 before the first. */
  epoch: number
  encrypted: boolean
}

/** A server; the other apps call it a board. */
export interface Server {
  slug: string
  name: string
  description: string
  owner: string | null
  private: boolean
  group?: true
  mods: Set<string>
  members: Set<string>
  /** By name. The one without a name is "general". */
  channels: Map<string, Channel>
  /** Code → until when it is good (Unix seconds), and for how many more people. */
  invites: Map<string, { until: number; uses: number }>
  /** The txid that paid for it. */
  paid?: string
}

type NewServer = Pick<Server, 'slug' | 'name' | 'owner'> & Partial<Server>

export const newServer = (given: NewServer): Server => ({
  description: '',
  private: false,
  mods: new Set(),
  members: new Set(),
  channels: new Map([['general', { epoch: 0, encrypted: false }]]),
  invites: new Map(),
  ...given,
})

interface Envelope {
  room: string
  epoch: number
  to: string
  box: string
  from_pub: string
}

/** What one person has set, and read. */
interface OwnSettings {
  joined: string[]
  servers: Map<string, Record<string, unknown>>
  rooms: Map<string, Record<string, unknown>>
  blocked: Set<string>
  /** Room → the newest message that was read. */
  read: Map<string, number>
}

export interface ChatDesk {
  /** By slug. */
  readonly servers: Map<string, Server>
  readonly messages: ChatMessage[]
  /** Signature → message, so that a message that comes twice is written once. */
  readonly written: Map<string, ChatMessage>
  readonly envelopes: Envelope[]
  /** Sealed texts by the id that their owners know. */
  readonly boxes: Map<string, { box: string; t: number }[]>
  readonly settings: Map<string, OwnSettings>
  readonly files: Map<string, { type: string; bytes: Uint8Array }>
  /** The open live streams, and who listens to each. */
  readonly lines: Map<Tell, string>
  /** Ends every live stream, as a broken network does. */
  cutStreams(): void
  /** Aborted at the next cut. */
  cut: AbortSignal
}

export function newChatDesk(): ChatDesk {
  let cutting = new AbortController()
  return {
    servers: new Map([
      ['HELLO', newServer({ slug: 'HELLO', name: 'Say hello', description: 'Where newcomers begin', owner: null })],
    ]),
    messages: [],
    written: new Map(),
    envelopes: [],
    boxes: new Map(),
    settings: new Map(),
    files: new Map(),
    lines: new Map(),
    cut: cutting.signal,
    cutStreams() {
      const before = cutting
      cutting = new AbortController()
      this.cut = cutting.signal
      before.abort()
    },
  }
}

export function settingsOf({ settings }: ChatDesk, address: string): OwnSettings {
  const none = { joined: [], servers: new Map(), rooms: new Map(), blocked: new Set<string>(), read: new Map() }
  const own = settings.get(address) ?? none
  settings.set(address, own)
  return own
}
