// The output that names an identity's message box, in the form that the BSV library calls PushDrop.
import type { Bytes } from '#common/bytes.ts'
import { addressOf } from '../../keys/address.ts'
import { isPublicKey } from '../../keys/curve.ts'
import { OP } from '../opcodes.ts'
import { pushData, pushText, scriptPushes } from '../walk.ts'
import { writeScript } from '../write.ts'

export const MAILBOX_AD_KIND = 'mailbox-ad'

const KEY_BYTES = 33

interface MailboxAdParts {
  /** The key that can spend the output. */
  owner: Uint8Array
  /** Identity key and host. */
  fields: readonly [identityKey: Uint8Array, host: Uint8Array]
  signature: Uint8Array
}

export const mailboxAdScript = ({ owner, fields, signature }: MailboxAdParts): Bytes =>
  writeScript(owner, OP.CHECKSIG, ...fields, signature, OP.TWO_DROP, OP.DROP)

/** The address of the identity that an output advertises; null for any other output. */
export function advertisedIn(script: Uint8Array): string | null {
  if (script[0] !== KEY_BYTES || script[KEY_BYTES + 1] !== OP.CHECKSIG) return null
  const [, , identity, host, signature, twoDrop, drop, more] = scriptPushes(script)
  if (!pushData(script, signature) || twoDrop?.op !== OP.TWO_DROP || drop?.op !== OP.DROP || more) return null
  const key = pushData(script, identity)
  const isAd = key?.length === KEY_BYTES && isPublicKey(key) && /^https?:\/\//.test(pushText(script, host) ?? '')
  return isAd ? addressOf(key) : null
}
