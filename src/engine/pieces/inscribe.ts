// Writes files on chain.
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { inscriptionScriptHex } from '#chain/scripts/inscriptions/write.ts'
import { Failure } from '#common/errors.ts'
import { parseJson, pick } from '#common/json.ts'
import { randomBytes } from '#common/random.ts'
import type { OnSigned } from '#common/types/payments.ts'
import type { InscriptionMap } from '#common/types/wallet.ts'
import { INSCRIPTION_MAX_BYTES } from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { openPayments } from '../payments/sending/journal.ts'

const MEGABYTE = 1_000_000
const SEALED_TYPE = 'application/octet-stream'

export interface InscriptionRequest {
  bytes: Uint8Array
  contentType: string
  map?: InscriptionMap
  /** Whether the bytes are encrypted. Such an inscription carries no labels. */
  sealed?: boolean
  /** Sends the inscription to an address that nobody has the key of. */
  forget?: boolean
  toAddress?: string
  /** The lowest fee rate to pay, in satoshis per 1,000 bytes. */
  feePerKb?: number
  onSigned?: OnSigned
}

/** Inscribes a file: to the identity address, to `toAddress`, or to an address that nobody has the key of. */
export async function inscribe(
  wallet: MasterWallet,
  request: InscriptionRequest,
): Promise<{ txid: string; outpoint: string; rawTx: string }> {
  if (request.sealed) checkSealed(request)
  const to = destinationOf(wallet, request)
  if (!request.sealed) checkLabels(request)
  if (request.bytes.length > INSCRIPTION_MAX_BYTES) {
    const size = (request.bytes.length / MEGABYTE).toFixed(1)
    throw new Failure('invalid', `That file is ${size} MB; one inscription holds up to 99 MB.`)
  }
  const { feePerKb, onSigned } = request
  const toLockingScriptHex = scriptFor(to, request)
  const options = { ...(feePerKb && { feePerKb }), ...(onSigned && { onSigned }) }
  const { txid, rawTx } = await wallet.send({ to, satoshis: 1, toLockingScriptHex, ...options })
  return { txid, outpoint: `${txid}_0`, rawTx }
}

const scriptFor = (to: string, { contentType, bytes, map }: InscriptionRequest): string =>
  inscriptionScriptHex(to, contentType, bytes, map)

function checkSealed({ contentType, map = {} }: InscriptionRequest): void {
  if (Object.keys(map).length > 0 || contentType !== SEALED_TYPE)
    throw new Failure('invalid', 'a sealed inscription carries no labels, only scrambled bytes')
}

/** Refuses an inscription that lacks one of the labels that every piece must have. */
export function checkLabels({ map = {} }: Pick<InscriptionRequest, 'map'>): void {
  if (!map.collectionId && !map.libraryId)
    throw new Failure('invalid', 'an inscription must name its collection (collectionId)')
  if (!map.name || !map.app || !map.type) throw new Failure('invalid', 'an inscription must carry name, app and type')
}

function destinationOf(wallet: MasterWallet, request: InscriptionRequest): string {
  const { sealed, forget, toAddress } = request
  if (sealed || forget) return sameNobody(wallet, request) ?? addressOf(publicKeyOf(randomBytes(32)))
  const { identitySourceId } = wallet.settings
  const to = toAddress || (identitySourceId && wallet.identityAddressOf(identitySourceId))
  if (!to) throw new Failure('not-found', 'No identity address to inscribe to.')
  return to
}

/**
 * If an earlier try of the same inscription may have gone out, returns the address that it went to; otherwise null. At
 * a new address, this try would be another payment, and the user would pay twice.
 */
function sameNobody(wallet: MasterWallet, request: InscriptionRequest): string | null {
  for (const { request: asked } of openPayments(wallet)) {
    const before = parseJson(asked)
    const to = pick(before, 'to')
    if (typeof to === 'string' && pick(before, 'toLockingScriptHex') === scriptFor(to, request)) return to
  }
  return null
}
