// The user's own look, kept on this device.
import { newListeners } from '#common/listeners.ts'
import { keepChoice, readStoredJson, writeStored } from '#common/storage/storage.ts'
import { type CleanAvatarLook, cleanAvatarLook } from './avatar-look.ts'

const KEY = 'quenrix.avatar.v1'

const listeners = newListeners<CleanAvatarLook | null>()

export const loadOwnLook = (): CleanAvatarLook | null => cleanAvatarLook(readStoredJson(KEY))

/** Saves the look or, with null, forgets the saved one. Then tells all listeners. */
export function saveOwnLook(look: unknown): void {
  const clean = cleanAvatarLook(look)
  if (clean) keepChoice(KEY, clean)
  else writeStored(KEY, null)
  listeners.tell(clean)
}

/** Calls the listener with each new look until the returned function is called. */
export const onOwnLookChange = listeners.subscribe
