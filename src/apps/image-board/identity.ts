// Who the user is on the image board, and which posts they hid: kept on this device.
import { useSyncExternalStore } from 'react'
import { newListeners } from '#common/listeners.ts'
import { allOf, flag, or, readAs, record, text } from '#common/shape.ts'
import { readStored, readStoredJson, writeStoredJson } from '#common/storage/storage.ts'

const Identity = record({ anon: or(flag, true), name: or(text, ''), flag: or(text, '') })
export interface PostingIdentity {
  anon: boolean
  name: string
  flag: string
}
const NOBODY: PostingIdentity = { anon: true, name: '', flag: '' }
export const NAME_MAX = 40

/** Makes a hook for a value that this device stores. A change shows in every open window of the board. */
function stored<Value>(key: string, read: (json: unknown) => Value) {
  let text = readStored(key)
  let value = read(readStoredJson(key))
  const listeners = newListeners()
  const now = () => {
    const current = readStored(key)
    if (current !== text) [text, value] = [current, read(readStoredJson(key))]
    return value
  }
  const change = (next: Value) => {
    writeStoredJson(key, next)
    ;[text, value] = [readStored(key), next]
    listeners.tell()
  }
  return () => [useSyncExternalStore(listeners.subscribe, now), change] as const
}

export const usePostingIdentity = stored('chan.ident', (json) => readAs(Identity, json) ?? NOBODY)
export const useHidden = stored<readonly string[]>('chan.hidden', (json) => readAs(allOf(text), json) ?? [])
