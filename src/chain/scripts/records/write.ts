import { toHex } from '#common/bytes.ts'
import { OP } from '../opcodes.ts'
import { writeScript } from '../write.ts'
import { PROTOCOL_TAG } from './protocol-tag.ts'

/** An output (of 0 satoshis) that carries a text of an app: what kind it is, and the text. Hex. */
export const taggedScript = (kind: string, text: string): string =>
  toHex(writeScript(OP.FALSE, OP.RETURN, PROTOCOL_TAG, kind, text))

/** An output (of 0 satoshis) that carries a record as compact JSON. Hex. */
export const recordScript = (kind: string, record: object): string => taggedScript(kind, JSON.stringify(record))
