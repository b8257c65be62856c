// The indexer's own count of the tokens at an address, which is compared with its list.
import { bsv21BalancesOf } from '#chain/indexer/tokens.ts'
import { now } from '#common/clock.ts'
import type { TokenHolding } from '#common/types/wallet.ts'
import type { MasterWallet } from '../../../master-wallet.ts'
import { type ReadPass, rereadAfter, type TokenCounts } from '../../pass.ts'
import { checkMoves, movesOf } from './moves.ts'

/**
 * Asks the indexer for its token counts, once in each read of the chain. `listed` are the addresses whose asset lists
 * are read, too.
 */
export function countTokens(wallet: MasterWallet, pass: ReadPass, listed: readonly string[]): TokenCounts {
  if (pass.tokenCounts) return pass.tokenCounts
  const isListed = new Set(listed)
  const isDue = (address: string) =>
    pass.deep || wallet.touched.has(address) || isListed.has(address) || wallet.movesDue(address, now())
  const askedAt = new Map<string, number>()
  const asked = countedAddresses(wallet, pass).filter(({ address, expected }) => {
    const waited = pass.started - (wallet.tokensAt.get(address) ?? 0)
    return isDue(address) || (expected && waited > rereadAfter(pass))
  })
  const answers = asked.map(async ({ address, sourceId }) => {
    const counted = await count(wallet, pass, address, sourceId, askedAt)
    return [address, counted] as const
  })
  pass.tokenCounts = {
    asked: new Set(asked.map(({ address }) => address)),
    answers: Promise.all(answers).then((rows) => new Map(rows)),
    from: now(),
    askedAt,
  }
  return pass.tokenCounts
}

interface Counted {
  address: string
  sourceId: string
  /** Whether tokens are expected at the address. */
  expected: boolean
}

/**
 * The addresses whose tokens may be counted: the identity addresses, and those where tokens are shown or where a token
 * payment of the wallet is not counted yet.
 */
function countedAddresses(wallet: MasterWallet, { scopedIds }: ReadPass): Counted[] {
  const identity = wallet.identitySource()?.id
  const counted = new Map<string, Counted>()
  for (const source of wallet.sources) {
    const address = scopedIds.has(source.id) && wallet.identityAddressOf(source.id)
    if (!address) continue
    counted.set(address, { address, sourceId: source.id, expected: wallet.deliveredTo(source, identity) })
  }
  const shown = wallet.tokens.flatMap(({ protocol, address }) => (protocol === 'bsv-21' ? [address] : []))
  for (const owner of [...shown, ...[...wallet.tokenMoves.values()].map((move) => move.owner)]) {
    const key = wallet.lookupKey(owner)
    if (key && scopedIds.has(key.sourceId) && !counted.has(owner))
      counted.set(owner, { address: owner, sourceId: key.sourceId, expected: false })
  }
  return [...counted.values()]
}

async function count(
  wallet: MasterWallet,
  pass: ReadPass,
  owner: string,
  sourceId: string,
  askedAt: Map<string, number>,
): Promise<TokenHolding[] | null> {
  await checkMoves(wallet, owner, now())
  // Give the count a later time than every payment that the indexer knows by now, because the count includes those.
  const seen = movesOf(wallet, owner).map(([, move]) => (move.seen ?? 0) + 1)
  askedAt.set(owner, Math.max(now(), ...seen))
  try {
    return await bsv21BalancesOf(owner, sourceId)
  } catch {
    return null
  } finally {
    wallet.tokensAt.set(owner, pass.started)
  }
}
