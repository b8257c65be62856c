import { type Bytes, toHex, utf8 } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import { addressOf } from '../keys/address.ts'
import { publicKeyOf } from '../keys/curve.ts'
import { p2pkhScript } from '../scripts/p2pkh.ts'

/**
 * Makes a private key from a text; `label` says what it is for. Anyone who knows the text has the key, so never keep
 * money at its address.
 */
const keyOfText = (label: string, text: string): Bytes => sha256(utf8(label + text))

export const meetingPoint = (label: string, text: string): string => addressOf(publicKeyOf(keyOfText(label, text)))

/** An output of one satoshi. It lets people who look at the address find the transaction. */
export const markAt = (address: string): ScriptOutput => ({ lockingScript: toHex(p2pkhScript(address)), satoshis: 1 })
