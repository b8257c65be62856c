// Files on chain, as the B protocol writes them.
import { toHex } from '#common/bytes.ts'
import { OP } from './opcodes.ts'
import { writeScript } from './write.ts'

export const FILE_PROTOCOL = '19HxigV4QyBv3tHpQVcUEQyq1pzZVdoAut'

/** The script (hex) of an output of 0 satoshis that holds a file. */
export const fileScript = (bytes: Uint8Array, type: string): string =>
  toHex(writeScript(OP.FALSE, OP.RETURN, FILE_PROTOCOL, bytes, type))
