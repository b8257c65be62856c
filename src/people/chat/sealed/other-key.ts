// Protects direct messages from false keys. The reader says which key a person has, and could name its own to read
// along. If the key does not fit an address in the room's name, the user is asked before the first message.
import { addressOf } from '#chain/keys/address.ts'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import { listOf, readAs, text } from '#common/shape.ts'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'
import { phone } from '#phone/phone.ts'
import { isKey } from '../forms.ts'

/** Where to store hashes of the other people's keys that the user has accepted. */
const AGREED_KEY = 'quenrix.chat.keys.v1'

/** Whether the key belongs to one of the two addresses in the room's name. */
export const isKeyOfRoom = (pub: string, room: string): boolean =>
  isKey(pub) &&
  room
    .split(':')
    .slice(1)
    .includes(addressOf(fromHex(pub)))

/** If the key may belong to somebody else, asks the user before the first message to it. Throws if they decline. */
export async function agreeToKey(pub: string, room: string): Promise<void> {
  if (isKeyOfRoom(pub, room)) return
  const agreed = readAs(listOf(text), readStoredJson(AGREED_KEY)) ?? []
  const hash = toHex(sha256(utf8(`${room} ${pub.toLowerCase()}`)))
  if (agreed.includes(hash)) return
  const yes = await phone.dialogs.confirm({
    title: 'Write to another key?',
    message:
      'The network names a key for this person that is not from their wallet. It may belong to a web account of theirs. Whoever holds it can read what you write here.',
    yes: 'Write to it',
    no: 'Cancel',
  })
  if (!yes) throw new Failure('declined', 'Nothing was sent: the key for this person is not from their wallet.')
  writeStoredJson(AGREED_KEY, [...agreed, hash])
}
