// Reads inscriptions and records directly from transactions, where no server can change them. Only if that fails, a
// file comes from a server.
import { WhatsOnChain } from '#chain/explorer/client.ts'
import { readEnvelope } from '#chain/scripts/inscriptions/read.ts'
import { PROTOCOL_TAG } from '#chain/scripts/records/protocol-tag.ts'
import { pushData, pushText, scriptBytes, scriptPushes } from '#chain/scripts/walk.ts'
import { outputScriptAt, readTxHex } from '#chain/tx/read.ts'
import type { Bytes } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { request } from '#common/request.ts'

let explorer: WhatsOnChain | undefined
const client = (): WhatsOnChain => {
  explorer ??= new WhatsOnChain()
  return explorer
}

interface ChainFile {
  readonly type: string
  readonly bytes: Bytes
  /** Whether the file was read from the chain itself. Otherwise, it comes from a server, which could be wrong. */
  readonly proven: boolean
}

function inscriptionIn(script: string | null): ChainFile | null {
  const bytes = scriptBytes(script ?? '')
  const envelope = readEnvelope(bytes, scriptPushes(bytes))
  const body = pushData(bytes, envelope?.body ?? undefined)
  if (!body) return null
  const type = pushText(bytes, envelope?.contentType ?? undefined, 200) ?? ''
  return { type, bytes: body.slice() as Bytes, proven: true }
}

async function fromServers(outpoint: string): Promise<ChainFile> {
  for (const host of hosts.content) {
    const answer = await request(`${host}/content/${outpoint}`).catch(() => null)
    if (!answer?.ok) continue
    const bytes = new Uint8Array(await answer.arrayBuffer())
    return { type: answer.headers.get('content-type') ?? '', bytes, proven: false }
  }
  throw new Failure('not-found', 'Nothing was found there on the chain.')
}

/** Returns the file that was inscribed at an outpoint. */
export async function chainFile(outpoint: string): Promise<ChainFile> {
  const [txid = '', vout] = outpoint.split('_')
  const hex = await client()
    .rawTx(txid)
    .catch(() => null)
  return (hex && inscriptionIn(outputScriptAt(hex, Number(vout)))) || fromServers(outpoint)
}

interface Marked {
  readonly txid: string
  readonly text: string
}

const MARKS_READ = 200

function markedIn(txid: string, hex: string, kind: string): Marked[] {
  return readTxHex(hex).outputs.flatMap(({ script }) => {
    const bytes = scriptBytes(script)
    const pushes = scriptPushes(bytes).map((item) => pushText(bytes, item))
    const at = pushes.indexOf(PROTOCOL_TAG)
    const text = pushes[at + 2]
    return at >= 0 && pushes[at + 1] === kind && text ? [{ txid, text }] : []
  })
}

/**
 * Returns the records of one kind in the latest 200 transactions of an address: first those that are not in a block
 * yet, in any order, then the newest. Leaves out transactions that can't be read.
 */
export async function markedAt(address: string, kind: string): Promise<Marked[]> {
  const [waiting, mined] = await Promise.all([
    client().addressUnconfirmed(address),
    client().addressHistoryPage(address, null, MARKS_READ),
  ])
  const txids = [...new Set([...waiting, ...mined.result.map(({ tx_hash }) => tx_hash)])].slice(0, MARKS_READ)
  await client().rawTxsBulk(txids)
  const found = await Promise.all(
    txids.map(async (txid) => {
      const hex = await client()
        .rawTx(txid)
        .catch(() => null)
      return hex ? markedIn(txid, hex, kind) : []
    }),
  )
  return found.flat()
}
