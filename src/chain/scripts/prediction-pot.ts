// The pot of a question in the prediction market: money that any two of its arbiters can open together.
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import { addressOf } from '../keys/address.ts'
import { publicKeyOf } from '../keys/curve.ts'
import { OP } from './opcodes.ts'
import { p2pkhScript } from './p2pkh.ts'
import { writeScript } from './write.ts'

const OP_2 = 0x52
const OP_3 = 0x53
const COMPRESSED = /^0[23][0-9a-f]{64}$/i

/**
 * Whether a pot can be made with these keys. There have to be two or three different keys: with any other number, the
 * money in the pot would be lost.
 */
export const canHoldPot = (keys: readonly string[]): boolean =>
  (keys.length === 2 || keys.length === 3) &&
  keys.every((key) => COMPRESSED.test(key)) &&
  new Set(keys.map((key) => key.toLowerCase())).size === keys.length

/** The pot's lock, hex. It holds the question's txid, so that each question has a pot of its own. */
export function potScriptHex(question: string, arbiterKeys: readonly string[]): string {
  if (!canHoldPot(arbiterKeys))
    throw new Failure('invalid', 'This question does not have two or three arbiters, so it has no pot.')
  return toHex(
    writeScript(
      fromHex(question),
      OP.DROP,
      OP_2,
      ...arbiterKeys.map((key) => fromHex(key)),
      arbiterKeys.length === 3 ? OP_3 : OP_2,
      OP.CHECKMULTISIG,
    ),
  )
}

/**
 * The address that all transactions of the prediction market pay, so that they can be found. Anyone can work out its
 * key, so each transaction only leaves one satoshi here.
 */
const TAG_ADDRESS = addressOf(publicKeyOf(sha256(utf8('quenrix moskel tag'))))

/** One satoshi by which every transaction of the prediction market is found. */
export const moskelTagOutput = () => ({ satoshis: 1, lockingScript: toHex(p2pkhScript(TAG_ADDRESS)) })
