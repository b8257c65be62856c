// What is being written, before it is sent. It outlives the box, and typing draws nothing but the field.
import { useSyncExternalStore } from 'react'
import type { MemePick } from '#people/chat/memes/library.ts'

export interface Draft {
  readonly text: string
  /** A picture of the library that goes along. */
  readonly meme: MemePick | null
}

export interface DraftStore {
  now(): Draft
  change(next: Partial<Draft>): void
  subscribe(listener: () => void): () => void
}

const EMPTY: Draft = { text: '', meme: null }

/** Each room has its own: what is sent late clears nothing that was typed elsewhere. */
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

export const generalDraft = newDraft()

export const clearDraft = (draft: DraftStore): void => draft.change(EMPTY)

/** It is said. What was added meanwhile stays. */
export function clearSent(draft: DraftStore, { text, meme }: Draft): void {
  const now = draft.now()
  draft.change({ text: now.text === text ? '' : now.text, meme: now.meme === meme ? null : now.meme })
}
