// The state of the chat while the wallet is open: what was said last, who the user is, and which part of the chat is
// shown. The whole page shares this one state.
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
  /** Whether the user is looking at the whole chat, which is a site on chain. */
  readonly siteInFront: boolean
  /** Whether the network knows a site on chain for the whole chat. */
  readonly hasSite: boolean
  /** The room, or the invitation to a room, that the tab "Chats" will open next; null if there is none. */
  readonly wanted: string | null
  /** The user's identity address; "" until it is known. */
  readonly me: string
  /** Whether the wallet has been asked who the user is. Until then, nothing that belongs to one identity is shown. */
  readonly knowsMe: boolean
  /** What was said in the general room, the oldest first. */
  readonly lines: readonly Line[]
  /** Whether the general room could be read; null while it is being read. */
  readonly isRead: boolean | null
  /** When the shown messages were stored on this device, in unix seconds; null if they come from the network. */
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
  kept: null,
}

let state = NOTHING
const listeners = newListeners()

export const chatNow = (): ChatState => state

/**
 * Returns a part of the state: `useChat(({ open }) => open)`. `pick` must return the same value until that part
 * changes.
 */
export const useChat = <Part>(pick: (state: ChatState) => Part): Part =>
  useSyncExternalStore(listeners.subscribe, () => pick(state))

export function changeChat(next: Partial<ChatState>): void {
  state = { ...state, ...next }
  listeners.tell()
}

/** Adds new lines, and replaces known ones with their newer copies. */
export const addLines = (lines: readonly Line[]): void => changeChat({ lines: mergeLines(state.lines, lines) })

export const changeLine = (id: number, change: (line: Line) => Line): void =>
  changeChat({ lines: state.lines.map((line) => (line.id === id ? change(line) : line)) })

export const dropLine = (id: number): void => {
  if (state.lines.some((line) => line.id === id)) changeChat({ lines: state.lines.filter((line) => line.id !== id) })
}

/**
 * Opens the box, at a room if one is given: the general one, one of the user's own, or one that they are invited to.
 */
export function openChatBox(room?: string): void {
  endWait()
  const isOwn = room !== undefined && room !== GENERAL
  changeChat({ open: true, wanted: isOwn ? room : null, ...(room && { tab: isOwn ? 'chats' : 'general' }) })
}

/** Closes the box, and cancels whatever is still being looked up, which could open the box again. */
export function closeChatBox(): void {
  endWait()
  changeChat({ open: false })
}

/**
 * The room that is open in the tab "Chats". New messages are passed to it directly, so the user gets no notices of
 * them.
 */
interface OpenRoom {
  readonly room: string
  /** The id of the newest message that came from the network: 0 if the room is empty, null until it was read. */
  newest(): number | null
  heard(message: ChatMessage): void
  /** Called when the live stream is connected. The room then asks for the messages that it missed. */
  connected(): void
}

let openRoom: OpenRoom | null = null

export const roomInSight = (): OpenRoom | null => openRoom

/** Makes this the open room until the returned function is called. */
export function showRoom(room: OpenRoom): () => void {
  openRoom = room
  return () => {
    if (openRoom === room) openRoom = null
  }
}

/** Call this when the wallet is locked. */
export function forgetChat(): void {
  openRoom = null
  forgetDrafts()
  changeChat(NOTHING)
}
