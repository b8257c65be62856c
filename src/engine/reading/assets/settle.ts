// Turns what a pass has read of the assets into the wallet's lists.
import { outpointOf } from '#chain/payments/spendable.ts'
import { now, within } from '#common/clock.ts'
import type { SigilAsset, TokenHolding } from '#common/types/wallet.ts'
import { ensureOpen } from '../../contents/close.ts'
import { showRead } from '../../holdings/learn.ts'
import { TOKENS_WAIT_MS } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { showNameless } from '../../sigils/known.ts'
import type { ReadPass } from '../pass.ts'
import { readCollections } from './collections.ts'
import { holdingsAfter, itemsAt, resultAt } from './holdings.ts'
import { kindsOf } from './kinds.ts'
import { countTokens } from './tokens/counts.ts'
import { countIn } from './tokens/moves.ts'
import { tokenRows } from './tokens/rows.ts'

type Answers = ReadonlyMap<string, TokenHolding[] | null>

/** Shows the assets as they were read. Addresses that were not or could not be read keep what they had. */
export async function settleAssets(wallet: MasterWallet, addresses: readonly string[], pass: ReadPass): Promise<void> {
  ensureOpen(wallet)
  const counts = countTokens(wallet, pass, addresses)
  wallet.readingNow = 'tokens'
  wallet.tokensSettled = pass.started
  const wait = Math.max(0, counts.from + TOKENS_WAIT_MS - now())
  const inTime = await within(wait, counts.answers, null)
  pass.ms.tokens = Math.max(pass.ms.tokens ?? 0, now() - counts.from)
  if (!inTime) takeLateCount(wallet, pass, counts.answers).catch(() => {})

  wallet.readingNow = 'pieces'
  // Don't await anything until the lists are written. Otherwise, they could undo what a payment has just changed.
  const isNew = pass.results.size > 0 || wallet.utxos !== pass.before
  const unlisted = isNew ? show(wallet, pass) : []
  const counted = showTokens(wallet, pass, inTime ?? new Map([...counts.asked].map((address) => [address, null])))
  await Promise.all([counted, readCollections(wallet, pass), identify(wallet, pass, unlisted)])
}

/**
 * Writes the lists of pieces, Sigils and unknown outputs. Returns the Sigils that the indexer leaves out, and about
 * which the chain has to be asked.
 */
function show(wallet: MasterWallet, pass: ReadPass): SigilAsset[] {
  const places = wallet.allAddresses()
  const holdings = places.map(holdingsAfter(wallet, pass))
  const kinds = kindsOf(wallet, pass, holdings)
  showRead(wallet, {
    ordinals: wallet.leaveOutSpent(holdings.flatMap((one) => [...one.ordinals])),
    protectedSet: protectedAfter(wallet, pass, kinds.keys()),
  })
  wallet.assetsUnread = new Set(
    places.filter((address) => {
      const result = pass.results.get(address)
      return result ? result.failed : wallet.assetsUnread.has(address)
    }),
  )
  wallet.truncated = new Set(
    places.filter((address) => (resultAt(pass, address)?.hasMore ?? wallet.listed.get(address)?.more) === true),
  )
  return showNameless(wallet, wallet.leaveOutSpent(holdings.flatMap((one) => [...one.unknown])))
}

function protectedAfter(
  wallet: MasterWallet,
  { partial, chainDown, scopedIds, before }: ReadPass,
  found: Iterable<string>,
): Set<string> {
  const outpoints = new Set(found)
  for (const coin of wallet.utxos) if (coin.protected) outpoints.add(outpointOf(coin))
  if (!partial && !chainDown) return outpoints
  // Outputs of other wallets, and those that could not be read, stay protected.
  const read = partial ? before.filter(({ sourceId }) => scopedIds.has(sourceId)) : []
  const wasRead = new Set(read.map(outpointOf))
  for (const outpoint of wallet.protectedSet) if (!wasRead.has(outpoint)) outpoints.add(outpoint)
  return outpoints
}

/** Shows the tokens. Then forgets the noted payments of this wallet that the indexer's new count includes. */
async function showTokens(wallet: MasterWallet, pass: ReadPass, answers: Answers): Promise<void> {
  const moving = new Set([...wallet.tokenMoves.values()].flatMap(({ owner, invalid }) => (invalid ? [] : [owner])))
  const rows = wallet.allAddresses().flatMap((address) => [
    ...tokenRows({
      shown: itemsAt(wallet.tokens, address),
      listed: resultAt(pass, address)?.tokens ?? null,
      counted: answers.get(address),
      moving: moving.has(address),
    }),
  ])
  showRead(wallet, { tokens: rows })
  const askedAt = pass.tokenCounts?.askedAt
  const counted = [...answers].filter(([, tokens]) => tokens !== null)
  await Promise.all(counted.map(([address]) => countIn(wallet, address, askedAt?.get(address) ?? 0)))
}

/** Shows a token count that came late, unless a newer read of the chain has reached the tokens by then. */
async function takeLateCount(wallet: MasterWallet, pass: ReadPass, counting: Promise<Answers>): Promise<void> {
  const answers = await counting
  if (wallet.tokensSettled !== pass.started) return
  await showTokens(wallet, pass, answers)
  wallet.snapshot()
  pass.onUpdate?.()
}

async function identify(wallet: MasterWallet, pass: ReadPass, unlisted: readonly SigilAsset[]): Promise<void> {
  const begun = now()
  pass.ms.unknown = Math.max(pass.ms.unknown ?? 0, wallet.unknown.length)
  await wallet.identifySigils(unlisted, pass.onUpdate)
  pass.ms.sigils = (pass.ms.sigils ?? 0) + now() - begun
}
