import { type Bytes, toHex, utf8 } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import { addressOf } from '../keys/address.ts'
import { publicKeyOf } from '../keys/curve.ts'
import { p2pkhScript } from '../scripts/p2pkh.ts'

/**
 * The private key that is made from a text; the label says what it is for. Anyone who knows the text has the key, so
 * its address is a place to meet, never a place to keep money.
 */
const keyOfText = (label: string, text: string): Bytes => sha256(utf8(label + text))

export const meetingPoint = (label: string, text: string): string => addressOf(publicKeyOf(keyOfText(label, text)))

/** One satoshi for a meeting point, so that the transaction shows up there. */
export const markAt = (address: string): ScriptOutput => ({ lockingScript: toHex(p2pkhScript(address)), satoshis: 1 })
