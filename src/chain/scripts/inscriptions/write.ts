// Inscriptions in the 1Sat ordinals form: an envelope that never executes, the owner's lock, then labels (MAP).
import { type Bytes, joinBytes, toHex } from '#common/bytes.ts'
import { OP } from '../opcodes.ts'
import { p2pkhScript } from '../p2pkh.ts'
import { writeScript } from '../write.ts'
import { MAP_PREFIX } from './read.ts'

/** Labels in the order given; those without a value are left out. */
export type MapLabels = Readonly<Record<string, string | number | boolean | null | undefined>>

/** An inscription in front of any lock, for example a listing's. */
export const inscriptionBefore = (lockingScript: Uint8Array, contentType: string, body: Uint8Array): Bytes =>
  joinBytes(writeScript(OP.FALSE, OP.IF, 'ord', OP.ONE, contentType, OP.FALSE, body, OP.ENDIF), lockingScript)

/** An inscription that belongs to an address. Its output must hold exactly 1 satoshi. */
export const inscriptionScript = (address: string, contentType: string, body: Uint8Array): Bytes =>
  inscriptionBefore(p2pkhScript(address), contentType, body)

/** The part of an output that carries its labels. */
export function mapScript(labels: MapLabels): Bytes {
  const pairs = Object.entries(labels).filter(([, value]) => value !== null && value !== undefined)
  return writeScript(OP.RETURN, MAP_PREFIX, 'SET', ...pairs.flatMap(([key, value]) => [key, String(value)]))
}

/** An inscription that belongs to an address, with its labels when there are any, as hex. */
export function inscriptionScriptHex(address: string, contentType: string, body: Uint8Array, map?: MapLabels | null) {
  const inscription = inscriptionScript(address, contentType, body)
  return toHex(map && Object.keys(map).length > 0 ? joinBytes(inscription, mapScript(map)) : inscription)
}
