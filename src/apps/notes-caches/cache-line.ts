import type { NotesCache } from '#people/web-account/notes-caches.ts'

/** The line that moves a cache to the notes service. It contains the cache's key, and is just as secret. */
export const cacheLine = ({ name, key, write }: NotesCache): string =>
  `cache:${name}#${key}${typeof write === 'string' && write ? `.${write}` : ''}`
