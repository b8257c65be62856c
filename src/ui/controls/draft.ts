// What is being written, before it is sent. It outlives the box, and typing draws nothing but the field.
import { useEffect, useEffectEvent, useSyncExternalStore } from 'react'
import { messageOf } from '#common/errors.ts'
import { newListeners } from '#common/listeners.ts'
import type { MemePick } from '#people/chat/memes/library.ts'
import { memeBody } from '#people/chat/memes/references.ts'

/** A form that somebody fills in: every field of it, or what is said in a chat. */
export interface Writing<Form extends object> {
  now(): Form
  change(next: Partial<Form>): void
  /** What was sent is gone from it, but for what is kept; what was changed since stays whole. */
  done(sent: Form, kept?: Partial<Form>): void
  subscribe(listener: () => void): () => void
}

function newWriting<Form extends object>(empty: Form): Writing<Form> {
  let form = empty
  const listeners = newListeners()
  const put = (next: Form) => {
    form = next
    listeners.tell()
  }
  return {
    now: () => form,
    change: (next) => put({ ...form, ...next }),
    done(sent, kept) {
      if (form === sent) put(kept ? { ...empty, ...kept } : empty)
    },
    subscribe: listeners.subscribe,
  }
}

export const useDraft = <Form extends object>(writing: Writing<Form>): Form =>
  useSyncExternalStore(writing.subscribe, writing.now)

/** By place. */
const begun = new Map<string, unknown>()

/**
 * What is written at a place, until it is sent or the wallet locks, whatever is opened or closed meanwhile:
 * `const draft = writingAt('zez claim', EMPTY)`, then `useDraft(draft)`. A place has one kind of form.
 */
export function writingAt<Form extends object>(place: string, empty: Form): Writing<Form> {
  const writing = (begun.get(place) as Writing<Form> | undefined) ?? newWriting(empty)
  begun.set(place, writing)
  return writing
}

/** The wallet locks. */
export const forgetDrafts = (): void => begun.clear()

/** What is said in a room. */
interface Draft {
  readonly text: string
  /** A picture of the library that goes along. */
  readonly meme: MemePick | null
  /** What is on its way: whoever comes back meanwhile must not send it again. */
  readonly sending: object | null
  /** Stands for what could not be sent and may have arrived all the same, until somebody types: sent again, it is one message. */
  readonly attempt: object | null
  /** Why the last of it could not be sent. */
  readonly error: string | null
}

export type DraftStore = Writing<Draft>

const EMPTY: Draft = { text: '', meme: null, sending: null, attempt: null, error: null }

export const newDraft = (): DraftStore => newWriting(EMPTY)

/** Each room has its own: what is sent late clears nothing that was typed elsewhere, and what failed late is still there. */
export const draftFor = (me: string, room: string): DraftStore => writingAt(`${me} ${room}`, EMPTY)

const bodyOf = (text: string, meme: MemePick | null): string => (meme ? memeBody(meme.ref, text) : text.trim())

/** Sends what is written, once; answers whether it was. What was added meanwhile stays, and so does what could not be sent. */
export async function sendDraft(
  draft: DraftStore,
  send: (body: string, attempt: object) => Promise<void>,
): Promise<boolean> {
  const { text, meme, sending: before, attempt } = draft.now()
  if (before || !(text.trim() || meme)) return false
  const sending = attempt ?? {}
  draft.change({ sending, error: null })
  const end = (next: Partial<Draft>) => {
    // Forgotten meanwhile, it says nothing more.
    if (draft.now().sending === sending) draft.change({ ...next, sending: null })
  }
  try {
    await send(bodyOf(text, meme), sending)
  } catch (failure) {
    end({ error: messageOf(failure), attempt: sending })
    return false
  }
  const now = draft.now()
  end({ text: now.text === text ? '' : now.text, meme: now.meme === meme ? null : now.meme, attempt: null })
  return true
}

/** Attempt → the newest message that stood there when it was first sent. */
const sentAfter = new WeakMap<object, number>()

/**
 * What got no answer and stands in the room all the same goes from the field. `messages` of the room, the oldest first, once they
 * are read; `wasSaid`: whether the user said this body after the message of that id.
 */
export function useArrived(
  draft: DraftStore,
  messages: readonly { readonly id: number }[] | null | undefined,
  wasSaid: (body: string, after: number) => boolean,
): void {
  const newest = messages ? (messages.at(-1)?.id ?? 0) : null
  const sending = useSyncExternalStore(draft.subscribe, () => draft.now().sending)
  const attempt = useSyncExternalStore(draft.subscribe, () => draft.now().attempt)
  const look = useEffectEvent(() => {
    if (newest === null) return
    if (sending && !sentAfter.has(sending)) sentAfter.set(sending, newest)
    const after = attempt && sentAfter.get(attempt)
    if (sending || typeof after !== 'number') return
    const { text, meme } = draft.now()
    if (wasSaid(bodyOf(text, meme), after)) draft.change({ text: '', meme: null, attempt: null, error: null })
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of these may be the moment at which it shows.
  useEffect(look, [sending, attempt, newest])
}
