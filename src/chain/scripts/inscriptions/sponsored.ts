// The network inscribes small pictures for its users, and pays for it.
import { type Bytes, toBase64, toHex } from '#common/bytes.ts'
import { deadline, unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import { parseJson, pick } from '#common/json.ts'
import { request } from '#common/request.ts'
import { type RecordSigner, signRecord } from '../signed-record.ts'

/** How long to wait for the network, which takes a while to inscribe. */
const INSCRIBE_MS = 120_000

/** A signed order. However often it is sent, the network makes only one inscription. */
type InscriptionOrder = Readonly<Record<string, unknown>>

export async function orderInscription(
  signer: RecordSigner,
  { toAddress, svg, map }: { toAddress: string; svg: Bytes; map: Record<string, string> },
): Promise<InscriptionOrder> {
  const asked = { p: 'morvik-sponsor', a: toAddress, sha: toHex(sha256(svg)), t: unixNow() }
  const { pub, sig, t } = await signRecord(signer, asked)
  return { toAddress, contentType: 'image/svg+xml', base64: toBase64(svg), map, pub, sig, t }
}

/**
 * Sends an order; returns the txid of the inscription. `refusal` is the error message if the network gives no reason.
 */
export async function sendInscriptionOrder(reader: string, order: InscriptionOrder, refusal: string): Promise<string> {
  const answer = await request(`${reader}/api/sponsor/inscribe`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(order),
    signal: deadline(INSCRIBE_MS),
  })
  const body = parseJson(await answer.text())
  const txid = pick(body, 'txid')
  const said = pick(body, 'error')
  if (answer.ok && typeof txid === 'string' && txid) return txid
  throw new Failure('refused', typeof said === 'string' && said ? said : refusal)
}
