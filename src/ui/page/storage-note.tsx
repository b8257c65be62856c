import { mayBeCleared } from '#phone/may-be-cleared.ts'
import { useRead } from '../use-read.ts'

/** Warns the user if the browser may delete the wallet one day. */
export function StorageNote() {
  const { data } = useRead('storage', mayBeCleared)
  return (
    data && ' This browser may delete the wallet without asking. Your recovery phrase or a backup file brings it back.'
  )
}
