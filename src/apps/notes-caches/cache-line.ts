import type { NotesCache } from '#people/web-account/notes-caches.ts'

/** The line to paste into the notes service, to move a cache of notes there. It contains the cache's secret key. */
export const cacheLine = ({ name, key, write }: NotesCache): string =>
  `cache:${name}#${key}${typeof write === 'string' && write ? `.${write}` : ''}`
