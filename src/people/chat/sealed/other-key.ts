import { addressOf } from '#chain/keys/address.ts'
import { fromHex } from '#common/bytes.ts'
import { isKey } from '../forms.ts'

/**
 * Whether the key belongs to one of the two addresses in the room's name. The reader says which key a person has, and
 * could name its own to read along. If this returns false, warn the user before they write.
 */
export const isKeyOfRoom = (pub: string, room: string): boolean =>
  isKey(pub) &&
  room
    .split(':')
    .slice(1)
    .includes(addressOf(fromHex(pub)))
