import { type Bytes, toHex, utf8 } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import { addressOf } from '../keys/address.ts'
import { publicKeyOf } from '../keys/curve.ts'
import { p2pkhScript } from '../scripts/p2pkh.ts'

/**
 * The key that a text names, under a label of its use. Whoever knows the text has the key, so its address is a place to
 * meet, never one to keep money at.
 */
const keyOfText = (label: string, text: string): Bytes => sha256(utf8(label + text))

export const meetingPoint = (label: string, text: string): string => addressOf(publicKeyOf(keyOfText(label, text)))

/** One satoshi to a meeting point, which makes a transaction show up there. */
export const markAt = (address: string): ScriptOutput => ({ lockingScript: toHex(p2pkhScript(address)), satoshis: 1 })
