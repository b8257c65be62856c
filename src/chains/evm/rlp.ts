// Ethereum's way of writing nested lists of byte strings.
import { type Bytes, fromHex, joinBytes } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'

export type RlpItem = Uint8Array | readonly RlpItem[]

const STRING = 0x80
const LIST = 0xc0

/** A number in as few big-endian bytes as possible; none for zero. */
export function numberBytes(value: bigint): Bytes {
  if (value < 0n) throw new Failure('invalid', 'A negative number cannot be written.')
  if (value === 0n) return new Uint8Array()
  const hex = value.toString(16)
  return fromHex(hex.length % 2 ? `0${hex}` : hex)
}

function withHeader(kind: number, body: Bytes): Bytes {
  if (body.length < 56) return joinBytes(Uint8Array.of(kind + body.length), body)
  const length = numberBytes(BigInt(body.length))
  return joinBytes(Uint8Array.of(kind + 55 + length.length), length, body)
}

export function rlp(item: RlpItem): Bytes {
  if (!(item instanceof Uint8Array)) return withHeader(LIST, joinBytes(...item.map(rlp)))
  const [first = STRING] = item
  return item.length === 1 && first < STRING ? joinBytes(item) : withHeader(STRING, joinBytes(item))
}
