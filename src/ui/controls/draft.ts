// What is being written, before it is sent. It outlives the box, and typing draws nothing but the field.
import { useSyncExternalStore } from 'react'
import { messageOf } from '#common/errors.ts'
import type { MemePick } from '#people/chat/memes/library.ts'
import { memeBody } from '#people/chat/memes/references.ts'

export interface Draft {
  readonly text: string
  /** A picture of the library that goes along. */
  readonly meme: MemePick | null
  /** What is on its way: whoever comes back meanwhile must not send it again. */
  readonly sending: object | null
  /** Why the last of it could not be sent. */
  readonly error: string | null
}

export interface DraftStore {
  now(): Draft
  change(next: Partial<Draft>): void
  subscribe(listener: () => void): () => void
}

const EMPTY: Draft = { text: '', meme: null, sending: null, error: null }

export function newDraft(): DraftStore {
  let draft = EMPTY
  const listeners = new Set<() => void>()
  return {
    now: () => draft,
    change(next) {
      draft = { ...draft, ...next }
      for (const listener of [...listeners]) listener()
    },
    subscribe(listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
  }
}

export const useDraft = (draft: DraftStore): Draft => useSyncExternalStore(draft.subscribe, draft.now)

/** By identity and room. */
const drafts = new Map<string, DraftStore>()

/** Each room has its own: what is sent late clears nothing that was typed elsewhere, and what failed late is still there. */
export function draftFor(me: string, room: string): DraftStore {
  const key = `${me} ${room}`
  const draft = drafts.get(key) ?? newDraft()
  drafts.set(key, draft)
  return draft
}

export const forgetDrafts = (): void => drafts.clear()

/** Sends what is written, once; answers whether it was. What was added meanwhile stays, and so does what could not be sent. */
export async function sendDraft(draft: DraftStore, send: (body: string) => Promise<void>): Promise<boolean> {
  const { text, meme, sending: before } = draft.now()
  const said = text.trim()
  if (before || !(said || meme)) return false
  const sending = {}
  draft.change({ sending, error: null })
  const end = (next: Partial<Draft>) => {
    // Forgotten meanwhile, it says nothing more.
    if (draft.now().sending === sending) draft.change({ ...next, sending: null })
  }
  try {
    await send(meme ? memeBody(meme.ref, said) : said)
  } catch (failure) {
    end({ error: messageOf(failure) })
    return false
  }
  const now = draft.now()
  end({ text: now.text === text ? '' : now.text, meme: now.meme === meme ? null : now.meme })
  return true
}
