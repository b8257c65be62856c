// Lets a founder look at the network as an ordinary member sees it, until the page is closed.
import { announce, listen } from '#common/events.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'

const KEY = 'quenrix.viewAsMember'

let remembered: boolean | null = null

export function viewingAsMember(): boolean {
  remembered ??= readStored(KEY, 'session') === '1'
  return remembered
}

export function setViewAsMember(on: boolean): void {
  if (on === viewingAsMember()) return
  remembered = on
  writeStored(KEY, on ? '1' : null, 'session')
  announce('quenrix:view-as', on)
}

/** Calls the listener at every switch until the returned function is called. */
export const onViewAsMember = (listener: (on: boolean) => void): (() => void) => listen('quenrix:view-as', listener)
