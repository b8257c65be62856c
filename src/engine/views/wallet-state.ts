// The wallet as screens see it.
import { now } from '#common/clock.ts'
import type {
  Piece,
  PublicSource,
  SourceBalance,
  TokenHolding,
  WalletSource,
  WalletState,
} from '#common/types/wallet.ts'
import { OUR_PAYS_MS } from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { endedBehindLock } from '../payments/sending/behind-lock.ts'
import { cutShortPayments, unsurePayments } from '../payments/sending/journal.ts'
import { withoutApart } from './apart-free.ts'
import { pageOfPieces, piecesForScreens, type ScreenPieces } from './screen-pieces.ts'

/** What the screens show of the wallet, without secrets and without wallets kept apart. */
export function state(wallet: MasterWallet): WalletState {
  // The set of sources kept apart is read once, so the balances, tokens, coins, sources and held
  // entries below are filtered by the same answer.
  const apart = wallet.apartSourceIds()
  // If `more` is set, the state also carries `ordinalsTotal`. That total counts the pieces outside
  // wallets kept apart, including those that the shortened list leaves out.
  const { list: ordinals, more } = wallet.ordinalsForScreens()
  // Filtered before the sums are made, so `totalSatoshis` and `spendableSatoshis` leave out the
  // money of wallets kept apart, too.
  const balances = wallet.balances().filter(({ sourceId }) => !apart.has(sourceId))
  // Copies four named fields, so anything else on an entry stays in the engine. An entry whose age
  // is exactly OUR_PAYS_MS is already dropped.
  const unsent = wallet.unsent.flatMap(({ txid, at, sent, why }) =>
    // Leave out payments that the user has cancelled: the user knows about those.
    why !== 'let go' && now() - at < OUR_PAYS_MS ? [{ txid, at, sent, why }] : [],
  )
  const cutShort = cutShortPayments(wallet)
  const unsure = unsurePayments(wallet)
  const behindLock = endedBehindLock(wallet)
  const tokens = withoutApart(wallet, 'tokens', wallet.tokensShown(), apart)
  // An address without a known key counts as not shown, just like one whose key belongs to a
  // wallet kept apart.
  const isShown = (address: string) => {
    const key = wallet.lookupKey(address)
    return key !== undefined && !apart.has(key.sourceId)
  }
  // The optional fields are spread in only if they apply. Otherwise the key is absent, not false
  // or an empty list, so screens must expect undefined.
  return {
    sources: wallet.sources.filter(({ id }) => !apart.has(id)).map(withoutSecrets),
    utxos: withoutApart(wallet, 'utxos', wallet.utxos, apart),
    ordinals,
    ...(more && { ordinalsMore: more, ordinalsTotal: visiblePieces(wallet).length }),
    tokens,
    ...(tokens.length > 0 && { tokensCounted: countsOf(wallet, tokens) }),
    unknown: withoutApart(wallet, 'unknown', wallet.unknown, apart),
    sigils: withoutApart(wallet, 'sigils', wallet.sigils, apart),
    collections: wallet.collections,
    balances,
    settings: wallet.settings,
    totalSatoshis: total(balances, ({ confirmed, unconfirmed }) => confirmed + unconfirmed),
    spendableSatoshis: total(balances, ({ spendable }) => spendable),
    lastRefresh: wallet.lastRefresh,
    refreshWarning: wallet.refreshWarning,
    shortfall: withoutApart(wallet, 'shortfall', wallet.shortfall, apart),
    held: [...wallet.held.values()].flat().filter(({ sourceId }) => !apart.has(sourceId)),
    discovered: wallet.discovered.filter(isShown),
    ...(wallet.assetsRun && { collectiblesReading: true }),
    ...([...wallet.assetsUnread].some(isShown) && { collectiblesUnread: true }),
    ...(wallet.cut.size > 0 && { collectiblesCut: true }),
    ...(unsent.length > 0 && { unsent }),
    ...(cutShort.length > 0 && { cutShort }),
    ...(unsure.length > 0 && { unsure }),
    ...(behindLock.length > 0 && { behindLock }),
  }
}

/**
 * Keeps the entries of `countAskedAt` whose address holds a shown token: with entries for A and B
 * and tokens at A, only A's remains.
 */
function countsOf({ countAskedAt }: MasterWallet, tokens: readonly TokenHolding[]): Record<string, number> {
  const holding = new Set(tokens.map(({ address }) => address))
  return Object.fromEntries([...countAskedAt].filter(([address]) => holding.has(address)))
}

const total = (balances: readonly SourceBalance[], part: (balance: SourceBalance) => number): number =>
  balances.reduce((sum, balance) => sum + part(balance), 0)

/**
 * Whatever is not named here passes through to the screens, so a new secret field of WalletSource
 * must be added to this list. The copy is shallow, and the source itself keeps its secrets.
 */
function withoutSecrets(source: WalletSource): PublicSource {
  const { secret: _secret, passphrase: _passphrase, identityWif: _wif, extraWifs: _wifs, ...open } = source
  return open
}

/**
 * The total in `state`, the first pieces and the later pages all start from this list, so an
 * offset counts visible pieces only.
 */
const visiblePieces = (wallet: MasterWallet): Piece[] =>
  withoutApart(wallet, 'ordinals', wallet.ordinals, wallet.apartSourceIds())

/** The pieces for the screens, and how many of large collections are left out. */
export const ordinalsForScreens = (wallet: MasterWallet): ScreenPieces => piecesForScreens(visiblePieces(wallet))

/** Further pieces of a collection, after those that the screens have. */
export const ordinalsPage = (wallet: MasterWallet, collection: string, offset?: number, limit?: number): Piece[] =>
  pageOfPieces(visiblePieces(wallet), collection, offset, limit)
