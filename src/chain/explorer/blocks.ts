import { type Bytes, fromHex, isHex, toHex } from '#common/bytes.ts'
import { codeOf, Failure } from '#common/errors.ts'
import { hash256 } from '#common/hashes.ts'
import { pick } from '#common/json.ts'
import type { Connection } from './connection.ts'
import type { Lane } from './scheduler.ts'

/** The merkle proof of a mined transaction in BUMP form (BRC-74), hex; null if the explorer has none. */
export async function bump(client: Connection, txid: string): Promise<string | null> {
  try {
    const proof = await client.getText(`/tx/${txid}/proof/bump`)
    return proof && isHex(proof) ? proof : null
  } catch (error) {
    if (codeOf(error) === 'not-found') return null
    throw error
  }
}

const uint32 = (value: unknown): Bytes => {
  const bytes = new Uint8Array(4)
  new DataView(bytes.buffer).setUint32(0, Number(value), true)
  return bytes
}

/** The bytes of a hash in the order that block headers use, which is the reverse of the written one. */
const reversed = (hex: unknown): Bytes => fromHex(String(hex)).reverse()

/** The 80 bytes of a block's header, hex. Checked only against the hash that the explorer itself names. */
export async function blockHeader(client: Connection, height: number, lane?: Lane): Promise<string> {
  const block = await client.get(`/block/height/${height}`, lane)
  const fields = ['hash', 'merkleroot', 'version', 'time', 'bits', 'nonce']
  if (fields.some((field) => pick(block, field) == null))
    throw new Failure('not-found', `No block found at height ${height}.`)

  const header = [
    uint32(pick(block, 'version')),
    reversed(pick(block, 'previousblockhash') || '00'.repeat(32)),
    reversed(pick(block, 'merkleroot')),
    uint32(pick(block, 'time')),
    reversed(String(pick(block, 'bits')).padStart(8, '0')),
    uint32(pick(block, 'nonce')),
  ]
    .map(toHex)
    .join('')
  if (toHex(hash256(fromHex(header)).reverse()) !== pick(block, 'hash'))
    throw new Failure('damaged', `The header rebuilt for height ${height} does not hash to its block.`)
  return header
}

/** `blocks` is the height of the newest block. */
export async function chainInfo(client: Connection, lane?: Lane): Promise<{ blocks: number }> {
  const blocks = pick(await client.get('/chain/info', lane), 'blocks')
  if (typeof blocks !== 'number') throw new Failure('damaged', 'WhatsOnChain did not say how long the chain is.')
  return { blocks }
}
