// What the general chat knows while the wallet is open: what was said last, who the user is, and which part of the box shows.
// One for the page, so that the key in the bar, the ticker, the box and the live stream all mean the same.
import { useSyncExternalStore } from 'react'
import { newListeners } from '#common/listeners.ts'
import type { ChatMessage } from '#common/types/chat.ts'
import { forgetDrafts } from '#ui/controls/draft.ts'
import { endWait } from '../opening/waiting.ts'
import { type Line, mergeLines } from './lines/line.ts'

export type ChatTab = 'general' | 'chats' | 'members' | 'memes'

interface ChatState {
  readonly open: boolean
  readonly tab: ChatTab
  /** The whole chat, a site on chain, is what the user looks at. */
  readonly siteInFront: boolean
  /** There is such a site. */
  readonly hasSite: boolean
  /** A room that the box shall open among the chats. */
  readonly wanted: string | null
  /** The user's identity address; "" until it is known. */
  readonly me: string
  /** `me` was asked for: what belongs to one identity can be drawn. */
  readonly knowsMe: boolean
  /** What was said in the general room, the oldest first. */
  readonly lines: readonly Line[]
  /** Whether it could be read; null while that is on its way. */
  readonly isRead: boolean | null
  /** The next line in the general room carries no name. */
  readonly anonymous: boolean
  /** When what shows was kept on this device (unix seconds); null for what the network said. */
  readonly kept: number | null
}

const GENERAL = 'global'

const NOTHING: ChatState = {
  open: false,
  tab: 'general',
  siteInFront: false,
  hasSite: false,
  wanted: null,
  me: '',
  knowsMe: false,
  lines: [],
  isRead: null,
  anonymous: false,
  kept: null,
}

let state = NOTHING
const listeners = newListeners()

export const chatNow = (): ChatState => state

/** A part of it: `useChat(({ open }) => open)`. What is picked must stay the same until it changes. */
export const useChat = <Part>(pick: (state: ChatState) => Part): Part =>
  useSyncExternalStore(listeners.subscribe, () => pick(state))

export function changeChat(next: Partial<ChatState>): void {
  state = { ...state, ...next }
  listeners.tell()
}

/** Adds what is new, and puts newer copies in the place of what is there. */
export const addLines = (lines: readonly Line[]): void => changeChat({ lines: mergeLines(state.lines, lines) })

export const changeLine = (id: number, change: (line: Line) => Line): void =>
  changeChat({ lines: state.lines.map((line) => (line.id === id ? change(line) : line)) })

export const dropLine = (id: number): void => {
  if (state.lines.some((line) => line.id === id)) changeChat({ lines: state.lines.filter((line) => line.id !== id) })
}

/** Opens the box, at a room when one is given: the general one, or one of the user's own. */
export function openChatBox(room?: string): void {
  endWait()
  const isOwn = room !== undefined && room !== GENERAL
  changeChat({ open: true, wanted: isOwn ? room : null, ...(room && { tab: isOwn ? 'chats' : 'general' }) })
}

/** What was pressed before must not open it again. */
export function closeChatBox(): void {
  endWait()
  changeChat({ open: false })
}

/** The room that is open among the chats: it hears what is said there, and the user needs no notice of it. */
interface OpenRoom {
  readonly room: string
  /** The newest message that it shows; null while it still reads. */
  newest(): number | null
  heard(message: ChatMessage): void
  /** The live stream stands anew: what the network has not yet given is asked for again. */
  connected(): void
}

let openRoom: OpenRoom | null = null

export const roomInSight = (): OpenRoom | null => openRoom

/** Until the returned function is called. */
export function showRoom(room: OpenRoom): () => void {
  openRoom = room
  return () => {
    if (openRoom === room) openRoom = null
  }
}

/** The wallet locks. */
export function forgetChat(): void {
  openRoom = null
  forgetDrafts()
  changeChat(NOTHING)
}
