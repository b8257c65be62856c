// Key paths: short texts that each name one key of a wallet. Each address is stored with its path, which is read when a
// coin is spent.
import { fromBase64, fromUtf8, toBase64Url, utf8 } from '#common/bytes.ts'
import type { Counterparty, ProtocolID } from './brc42.ts'

/** Names the wallet's identity key. */
export const IDENTITY_KEY_PATH = 'identity'

/** The usual path of a phrase's identity key. A wallet may be stored with another one. */
export const IDENTITY_PATH = "m/44'/236'/1000'/0/0"

/** Where a phrase that comes from a Yours wallet usually keeps its identity key. */
export const YOURS_IDENTITY_PATH = "m/0'/236'/0'/0/0"

const BRC42_PATH_PREFIX = 'brc42:'
const BRC29_PATH_PREFIX = 'brc29:'

/** The published protocol for payments between identity keys. */
export const BRC29_PROTOCOL: ProtocolID = [2, '3241645161d8']

const ONESAT_PROTOCOL: ProtocolID = [0, 'onesat']
const ONESAT_DEPOSIT_PREFIX = '1sat'
const ONESAT_DEPOSIT_COUNT = 12

interface Brc42Path {
  protocolID: ProtocolID
  keyID: string
  counterparty: Counterparty
}

interface Brc29Path {
  sender: string
  prefix: string
  suffix: string
}

export const encodeBrc42Path = ([level, name]: ProtocolID, keyID: string, counterparty: Counterparty): string =>
  `${BRC42_PATH_PREFIX}${level}:${toBase64Url(utf8(name))}:${toBase64Url(utf8(keyID))}:${counterparty}`

export function decodeBrc42Path(path: string): Brc42Path | null {
  if (!path.startsWith(BRC42_PATH_PREFIX)) return null
  const [level, protocol, keyID, counterparty] = path.slice(BRC42_PATH_PREFIX.length).split(':')
  if (!level || !protocol || keyID === undefined || !counterparty) return null
  try {
    return {
      protocolID: [Number(level), fromUtf8(fromBase64(protocol))],
      keyID: fromUtf8(fromBase64(keyID)),
      counterparty,
    }
  } catch {
    return null
  }
}

export const encodeBrc29Path = (sender: string, prefix: string, suffix: string): string =>
  `${BRC29_PATH_PREFIX}${sender}:${prefix}:${suffix}`

export function decodeBrc29Path(path: string): Brc29Path | null {
  if (!path.startsWith(BRC29_PATH_PREFIX)) return null
  const [sender, prefix, suffix] = path.slice(BRC29_PATH_PREFIX.length).split(':')
  if (!sender || prefix === undefined || suffix === undefined) return null
  return { sender, prefix, suffix }
}

/**
 * The paths of the keys at which 1Sat wallets receive. Each of our wallets with an identity holds these keys, too, so
 * that money sent to them is found.
 */
export const depositPaths = (count = ONESAT_DEPOSIT_COUNT): string[] =>
  Array.from({ length: count }, (_, n) => encodeBrc42Path(ONESAT_PROTOCOL, `${ONESAT_DEPOSIT_PREFIX} ${n}`, 'self'))
