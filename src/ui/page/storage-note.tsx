import { mayBeCleared } from '#phone/may-be-cleared.ts'
import { useRead } from '../use-read.ts'

/** Warns the user if the browser may delete the wallet one day. */
export function StorageNote() {
  const { data } = useRead('storage', mayBeCleared)
  return data && ' This browser may delete the wallet on its own. Your words or a backup file bring it back.'
}
