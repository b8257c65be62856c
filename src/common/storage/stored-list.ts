import { listIn, parseJson } from '../json.ts'
import { newListeners } from '../listeners.ts'
import { noRoomFor, readStored, writeStored } from './storage.ts'

export interface StoredList<Entry> {
  /** New entries are added at the front. Returns the same array until the list changes. */
  all: () => readonly Entry[]
  /** Returns whether the browser keeps the new entries: its store may be full. */
  add: (...entries: Entry[]) => boolean
  /**
   * Stores the note of a payment that is about to leave, and removes the entries that are `isOld`. If there is no room,
   * changes nothing and throws, so that nothing is paid.
   */
  mustAdd: (entry: Entry, what: string, isOld?: (entry: Entry) => boolean) => void
  drop: (unwanted: (entry: Entry) => boolean) => void
  /** Replaces the first entry that is `isOld` with the given ones. If there is none, nothing changes. */
  replace: (isOld: (entry: Entry) => boolean, ...entries: Entry[]) => void
  /** Replaces each entry with what `how` returns for it. */
  revise: (how: (entry: Entry) => Entry) => void
  subscribe: (listener: () => void) => () => void
}

/**
 * A list that the browser keeps. Each change starts from what is stored, so that two screens cannot undo each other's
 * changes. Screens follow it with `useSyncExternalStore(list.subscribe, list.all)`.
 */
export function storedList<Entry>(
  key: string,
  isEntry: (value: unknown) => value is Entry,
  write: (key: string, text: string) => boolean = writeStored,
): StoredList<Entry> {
  let text: string | null = null
  let known: readonly Entry[] = []
  const listeners = newListeners()

  const all = () => {
    const stored = readStored(key)
    if (stored !== text) {
      text = stored
      known = listIn(parseJson(stored ?? '')).filter(isEntry)
    }
    return known
  }
  const change = (next: readonly Entry[]): boolean => {
    const isKept = write(key, JSON.stringify(next))
    // A browser that keeps nothing still has the list until the page closes.
    known = next
    text = readStored(key)
    listeners.tell()
    return isKept
  }

  return {
    all,
    add: (...entries) => change([...entries, ...all()]),
    mustAdd: (entry, what, isOld = () => false) => {
      const before = all()
      if (change([entry, ...before.filter((one) => !isOld(one))])) return
      change(before)
      throw noRoomFor(what)
    },
    drop: (unwanted) => void change(all().filter((entry) => !unwanted(entry))),
    replace: (isOld, ...entries) => {
      const place = all().findIndex(isOld)
      if (place >= 0) change(all().toSpliced(place, 1, ...entries))
    },
    revise: (how) => void change(all().map(how)),
    subscribe: listeners.subscribe,
  }
}
