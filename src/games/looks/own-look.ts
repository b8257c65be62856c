// The user's own look, kept on this device.
import { keepChoice, readStoredJson, writeStored } from '#common/storage/storage.ts'
import { type CleanAvatarLook, cleanAvatarLook } from './avatar-look.ts'

const KEY = 'quenrix.avatar.v1'

type Listener = (look: CleanAvatarLook | null) => void
const listeners = new Set<Listener>()

export const loadOwnLook = (): CleanAvatarLook | null => cleanAvatarLook(readStoredJson(KEY))

/** Saves the look or, with null, forgets the saved one. Then tells all listeners. */
export function saveOwnLook(look: unknown): void {
  const clean = cleanAvatarLook(look)
  if (clean) keepChoice(KEY, clean)
  else writeStored(KEY, null)
  for (const listener of [...listeners]) {
    try {
      listener(clean)
    } catch (error) {
      // An error in one screen must not keep the new look from the others.
      console.error(error)
    }
  }
}

/** Calls the listener with each new look until the returned function is called. */
export function onOwnLookChange(listener: Listener): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}
