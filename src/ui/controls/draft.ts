// Keeps what the user is writing until it is sent or the wallet locks, even if the screen is closed. Typing redraws
// only the components that read the draft.
import { useEffect, useEffectEvent, useSyncExternalStore } from 'react'
import { messageOf } from '#common/errors.ts'
import { newListeners } from '#common/listeners.ts'
import type { MemePick } from '#people/chat/memes/library.ts'
import { memeBody } from '#people/chat/memes/references.ts'

/** Something that the user is writing: a form with all its fields, or a message in a chat. */
export interface Writing<Form extends object> {
  now(): Form
  change(next: Partial<Form>): void
  /**
   * Call this after `sent` was sent. Empties the form, and fills in the fields of `kept`. If the form was changed in
   * the meantime, nothing happens.
   */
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

const draftsByPlace = new Map<string, unknown>()

/**
 * Returns what the user is writing in the form named `place`. It is kept until it is sent or the wallet locks, even if
 * the form's screen is closed: `const draft = writingAt('zez claim', EMPTY)`, then `useDraft(draft)`. Give each form a
 * name of its own.
 */
export function writingAt<Form extends object>(place: string, empty: Form): Writing<Form> {
  const writing = (draftsByPlace.get(place) as Writing<Form> | undefined) ?? newWriting(empty)
  draftsByPlace.set(place, writing)
  return writing
}

/** Call this when the wallet locks. */
export const forgetDrafts = (): void => draftsByPlace.clear()

/** A message that the user is writing in a room. */
interface Draft {
  readonly text: string
  /** A picture from the library that is sent along. */
  readonly meme: MemePick | null
  /**
   * Identifies the attempt that is being sent now; null if there is none. It is kept with the draft, so that a user who
   * leaves and comes back can't send the message twice.
   */
  readonly sending: object | null
  /**
   * Identifies the last attempt, if it failed. Its message may have arrived all the same, so the next try uses the same
   * object: the message is then not posted twice. In a chat, typing resets this to null.
   */
  readonly attempt: object | null
  /** Why the last attempt failed. */
  readonly error: string | null
}

export type DraftStore = Writing<Draft>

const EMPTY: Draft = { text: '', meme: null, sending: null, attempt: null, error: null }

export const newDraft = (): DraftStore => newWriting(EMPTY)

/**
 * Returns the message that the identity `me` is writing in a room. Each room has a message of its own, so nothing is
 * lost when the user goes to another room.
 */
export const draftFor = (me: string, room: string): DraftStore => writingAt(`${me} ${room}`, EMPTY)

const bodyOf = (text: string, meme: MemePick | null): string => (meme ? memeBody(meme.ref, text) : text.trim())

/**
 * Sends the draft, and returns whether that worked. If it failed, the draft stays as it is. Whatever the user changed
 * during the sending stays, too.
 */
export async function sendDraft(
  draft: DraftStore,
  send: (body: string, attempt: object) => Promise<void>,
): Promise<boolean> {
  const { text, meme, sending: before, attempt } = draft.now()
  if (before || !(text.trim() || meme)) return false
  const sending = attempt ?? {}
  draft.change({ sending, error: null })
  const end = (next: Partial<Draft>) => draft.change({ ...next, sending: null })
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

/** Maps each attempt to the id of the message that was the room's newest when the attempt was first sent. */
const sentAfter = new WeakMap<object, number>()

/**
 * Empties the draft if sending it seemed to fail, but the message is in the room after all. `messages` are those of the
 * room, oldest first, or null until they are read. `wasSaid` returns whether the user has written this text since the
 * message with the id `after`.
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
  // biome-ignore lint/correctness/useExhaustiveDependencies: any of these changes may show that the message arrived.
  useEffect(look, [sending, attempt, newest])
}
