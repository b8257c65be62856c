// Keeps what the user is writing until it is sent, even if the screen is closed, the wallet locks or the phone ends the
// app. Typing redraws only the components that read the draft.
import { useEffect, useEffectEvent, useSyncExternalStore } from 'react'
import { later, within } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import { listen } from '#common/events.ts'
import { parseJson } from '#common/json.ts'
import { newListeners } from '#common/listeners.ts'
import { bookOf, readAs, record, text } from '#common/shape.ts'
import { answerOf, inDatabase } from '#common/storage/indexed-db.ts'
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

function newWriting<Form extends object>(empty: Form, form = empty): Writing<Form> {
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

interface Opened {
  readonly writing: Writing<object>
  readonly empty: object
}

/** The forms that were opened since the unlock, by place. */
const forms = new Map<string, Opened>()

/**
 * Returns what the user is writing in the form named `place`. It is kept until it is sent, even if the form's screen is
 * closed: `const draft = writingAt('zez claim', EMPTY)`, then `useDraft(draft)`. Give each form a name of its own, and a
 * new one if you change what its fields hold: the user may have begun to write before the app was updated. If the wallet
 * was locked or the app closed in the meantime, files have to be chosen again.
 */
export function writingAt<Form extends object>(place: string, empty: Form): Writing<Form> {
  const known = forms.get(place)
  if (known) return known.writing as Writing<Form>
  const before = stored.get(place)
  const writing = newWriting(empty, before === undefined ? empty : { ...empty, ...fieldsIn(before) })
  const form = { writing, empty }
  let last = textToStore(form)
  writing.subscribe(() => {
    const text = textToStore(form)
    if (text === last) return
    const now = forms.get(place)
    if (now !== form) {
      // It was still being sent when the wallet was locked. The disk has it as it was then, and the user may see that.
      stored.set(place, text)
      if (now && textToStore(now) === last) now.writing.change(fieldsIn(text))
    }
    last = text
    storeSoon()
    // It was probably sent. If the app ended before this is stored, the user could send it a second time.
    if (isEmpty(form)) storeWaiting()
  })
  forms.set(place, form)
  return writing
}

const DATABASE = ['quenrix.drafts', 'sealed'] as const
const KEY = 'drafts'
const SOON_MS = 1_000
const PATIENCE_MS = 5_000
/**
 * The drafts of version 0.99.459 and earlier, which are called `drafts`, are left out: their forms had other fields. A
 * message that was begun without a name would come back with one.
 */
const Stored = record({ begun: bookOf(text) })

/** The fields of each form that was stored before the unlock, as JSON, by place. */
let stored = new Map<string, string>()
const fieldsIn = (json: string) => parseJson(json) as object
/** Resolves when the database was read and written as asked; undefined while the wallet is locked. */
let onDisk: Promise<void> | undefined
let stopWaiting: (() => void) | null = null

/**
 * Brings back what the user was writing when the wallet was locked or the app closed, and stores every change from now
 * on. Call this when the wallet is open, and the returned function when it locks.
 */
export function keepDrafts(): () => void {
  onDisk = readDrafts().catch(() => {})
  // A phone may end the app as soon as its user has left it.
  window.addEventListener('visibilitychange', storeWaiting)
  const stops = [
    () => window.removeEventListener('visibilitychange', storeWaiting),
    listen('quenrix:locking', storeWaiting),
    // Only the identity that is in use can open the drafts after the next unlock.
    listen('quenrix:signer', storeSoon),
  ]
  return () => {
    for (const stop of stops) stop()
  }
}

/** Removes all drafts from memory. Call this when the wallet locks. */
export function forgetDrafts(): void {
  stopWaiting?.()
  stopWaiting = null
  onDisk = undefined
  forms.clear()
  stored = new Map()
}

/**
 * Removes all drafts, also from the disk. Call this if a screen keeps crashing, because the cause may be a draft that it
 * brings back.
 */
export async function dropDrafts(): Promise<void> {
  forms.clear()
  stored = new Map()
  storeSoon()
  storeWaiting()
  // Don't wait forever for a disk that does not answer.
  await within(PATIENCE_MS, Promise.resolve(onDisk), undefined)
}

async function readDrafts(): Promise<void> {
  const sealed = await inDatabase(DATABASE, 'readonly', (store) => answerOf<string | undefined>(store.get(KEY)))
  if (!sealed) return
  const text = await window.quenrix.wallet.varnokKept('open', sealed)
  if (stored.size > 0) storeSoon()
  stored = new Map([...(readAs(Stored, parseJson(text))?.begun ?? []), ...stored])
  // A notification may have opened an app before this was read.
  for (const [place, fields] of stored) {
    const form = forms.get(place)
    if (form && isEmpty(form)) form.writing.change(fieldsIn(fields))
  }
}

function storeSoon(): void {
  if (onDisk) stopWaiting ??= later(SOON_MS, storeWaiting)
}

/** Stores the changes that are not stored yet. */
function storeWaiting(): void {
  if (!stopWaiting) return
  stopWaiting()
  stopWaiting = null
  onDisk = onDisk?.then(storeDrafts).catch(() => {})
}

async function storeDrafts(): Promise<void> {
  const drafts = new Map(stored)
  for (const [place, form] of forms) {
    if (isEmpty(form)) drafts.delete(place)
    else drafts.set(place, textToStore(form))
  }
  const text = JSON.stringify({ begun: Object.fromEntries(drafts) })
  const sealed = await window.quenrix.wallet.varnokKept('seal', text)
  await inDatabase(DATABASE, 'readwrite', (store) => answerOf(store.put(sealed, KEY)))
}

/** Whether there is nothing to store. The form may have been changed all the same, for example back to what it was. */
const isEmpty = (form: Opened): boolean => textToStore(form) === JSON.stringify(form.empty)

/** Leaves out files, which are no text, and attempts at sending, which end with the page. */
const textToStore = ({ writing, empty }: Opened): string =>
  JSON.stringify({
    ...empty,
    ...Object.fromEntries(Object.entries(writing.now()).filter(([, value]) => isPlain(value))),
  })

const isPlain = (value: unknown): boolean =>
  typeof value !== 'object' ||
  value === null ||
  ([Object.prototype, Array.prototype].includes(Object.getPrototypeOf(value)) && Object.values(value).every(isPlain))

/** An attempt at sending a message. It has a class of its own so that it is not stored with the draft. */
class Attempt {}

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
  const sending = attempt ?? new Attempt()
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
