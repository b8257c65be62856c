import { toHex } from '#common/bytes.ts'
import { OP } from '../opcodes.ts'
import { writeScript } from '../write.ts'
import { PROTOCOL_TAG } from './protocol-tag.ts'

/** The script (hex) of an output of 0 satoshis that carries a text of an app. `kind` says what the text is. */
export const taggedScript = (kind: string, text: string): string =>
  toHex(writeScript(OP.FALSE, OP.RETURN, PROTOCOL_TAG, kind, text))

/** The script (hex) of an output of 0 satoshis that carries a record as compact JSON. */
export const recordScript = (kind: string, record: object): string => taggedScript(kind, JSON.stringify(record))
