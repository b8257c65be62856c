// The user's own look, kept on this device.
import { keepChoice, readStoredJson, writeStored } from '#common/storage/storage.ts'
import { type CleanAvatarLook, cleanAvatarLook } from './avatar-look.ts'

const KEY = 'quenrix.avatar.v1'

type Listener = (look: CleanAvatarLook | null) => void
const listeners = new Set<Listener>()

export const loadOwnLook = (): CleanAvatarLook | null => cleanAvatarLook(readStoredJson(KEY))

/** Keeps the look, or forgets it for null, and tells everybody who listens. */
export function saveOwnLook(look: unknown): void {
  const clean = cleanAvatarLook(look)
  if (clean) keepChoice(KEY, clean)
  else writeStored(KEY, null)
  for (const listener of [...listeners]) {
    try {
      listener(clean)
    } catch (error) {
      // One screen's fault must not keep the others from the new look.
      console.error(error)
    }
  }
}

/** Calls the listener with each new look until the returned function is called. */
export function onOwnLookChange(listener: Listener): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}
