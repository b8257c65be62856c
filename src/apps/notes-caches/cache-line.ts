import type { NotesCache } from '#people/web-account/notes-caches.ts'

/** What the notes service takes a cache over with: as secret as the key in it. */
export const cacheLine = ({ name, key, write }: NotesCache): string =>
  `cache:${name}#${key}${typeof write === 'string' && write ? `.${write}` : ''}`
