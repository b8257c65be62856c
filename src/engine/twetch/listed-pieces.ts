// Adds the collectibles that Twetch lists for an account, even if no indexer has named them yet.
import { outpointOf } from '#chain/payments/spendable.ts'
import { askTwetch } from '#chain/twetch/requests.ts'
import { Failure } from '#common/errors.ts'
import { parseJson, pick } from '#common/json.ts'
import { TWETCH_TOKENS_CHECK } from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'
import type { SigilHints } from '../sigils/take.ts'
import { namedAccount } from './account-keys.ts'

const TIME_LIMIT_S = 20
const OUTPOINT = /^([0-9a-f]{64})[:_.](\d+)$/

interface ListedPiece {
  txid: string
  vout: number
  owner: string
  hints: SigilHints
}

const text = (value: unknown): string | null => (typeof value === 'string' ? value : null)

/** One row of Twetch's list; null when it does not say where the piece is. */
function listedPiece(row: unknown): ListedPiece | null {
  const [, txid, vout] = OUTPOINT.exec((text(pick(row, 'state', 'currentOutpoint')) ?? '').trim().toLowerCase()) ?? []
  if (!txid) return null
  const number = pick(row, 'token', 'number')
  return {
    txid,
    vout: Number(vout),
    owner: text(pick(row, 'state', 'ownerAddress')) ?? '',
    hints: {
      name: text(pick(row, 'token', 'name')),
      number: typeof number === 'number' && Number.isSafeInteger(number) ? number : null,
      collectionId: text(pick(row, 'collection')),
    },
  }
}

/**
 * Adds the collectibles that Twetch lists at this wallet's addresses and that the wallet lacks, at most
 * `TWETCH_TOKENS_CHECK` at a time. `elsewhere` counts the listed ones at addresses outside this app.
 */
export async function checkTwetchTokens(
  wallet: MasterWallet,
  sourceId: string,
): Promise<{ listed: number; added: number; elsewhere: number }> {
  const named = namedAccount(wallet, sourceId)
  if (!named)
    throw new Failure(
      'invalid',
      "That wallet is not a Twetch account Twetch has named, so there is nothing of Twetch's to check.",
    )
  const answer = await askTwetch(`/v1/wallet/${named.userId}/tokens`, TIME_LIMIT_S, wallet.twetchFetch)
  if (!answer.ok) throw new Failure('refused', `Twetch answered ${answer.status}.`)
  const data = pick(parseJson(await answer.text()), 'data')
  const rows: unknown[] = Array.isArray(data) ? data : []

  const pieces = rows.map(listedPiece).filter((piece) => piece !== null)
  const held = new Set(wallet.sigils.map(({ outpoint }) => outpoint.replace('.', '_')))
  const candidates = pieces.filter(
    (piece) => wallet.lookupKey(piece.owner)?.sourceId === sourceId && !held.has(outpointOf(piece)),
  )
  // Twetch may list many pieces that have moved on. They must not take the places of those that are still here.
  const gone = await wallet.spentAlready(candidates.map(outpointOf))
  const here = candidates.filter((piece) => !gone.has(outpointOf(piece)))
  let added = 0
  for (const piece of here.slice(0, TWETCH_TOKENS_CHECK))
    if (await takeIn(wallet, sourceId, piece).catch(() => false)) added++
  return { listed: rows.length, added, elsewhere: pieces.filter(({ owner }) => !wallet.lookupKey(owner)).length }
}

async function takeIn(wallet: MasterWallet, sourceId: string, { txid, vout, hints }: ListedPiece): Promise<boolean> {
  if (await wallet.woc.spentBy(txid, vout, 'later')) return false
  const hex = await wallet.woc.rawTx(txid, 'later')
  return wallet.takeSigilOutput(hex, vout, hints, [sourceId]) !== null
}
