// Which wallets the shell shows and which of them pay, and what they hold together.
import type {
  Coin,
  Piece,
  SigilAsset,
  SourceBalance,
  TokenHolding,
  UnknownOutput,
  WalletState,
} from '#common/types/wallet.ts'

/** What the shown wallets hold; amounts in satoshis. */
export interface ShownSummary {
  balances: SourceBalance[]
  utxos: Coin[]
  ordinals: Piece[]
  tokens: TokenHolding[]
  unknown: UnknownOutput[]
  sigils: SigilAsset[]
  /** All money, whether it is in a block yet or not. */
  total: number
  spendable: number
  /** The money in wallets that are only watched. */
  watched: number
  unconfirmed: number
  /** Money that a running reading has seen, but whose coins are not loaded yet. */
  reading: number
  /** Change from the wallets' own payments that is not in a block yet. */
  pendingChange: number
  inAssets: number
}

/**
 * Returns the id of the wallet to show alone; null if all are shown. A chosen wallet is also the user's identity. So if
 * another screen has changed the identity, this returns the new identity's wallet. A wallet that is only watched can't
 * be the identity, and stays chosen.
 */
export function focusOf({ sources, settings }: WalletState, chosen: string | null): string | null {
  const source = sources.find(({ id }) => id === chosen)
  if (!source) return null
  return source.kind === 'watch' ? source.id : (settings.identitySourceId ?? source.id)
}

/** The ids of the wallets to show: only the one in focus, or all of them if none is in focus. */
export function shownSourceIds({ sources }: WalletState, focus: string | null): string[] {
  const ids = sources.map(({ id }) => id)
  return focus !== null && ids.includes(focus) ? [focus] : ids
}

/**
 * Returns the ids of the wallets that pay. If the user has chosen a wallet, only that wallet pays. Otherwise, the
 * identity's wallet pays or, if the settings allow it, every wallet except the posting pocket and those kept apart.
 */
export function payingSourceIds({ sources, settings }: WalletState, focus: string | null): string[] {
  if (focus !== null && sources.some(({ id }) => id === focus)) return [focus]
  const payer = sources.find(({ id }) => id === settings.identitySourceId) ?? sources[0]
  if (settings.spendFromAllWallets !== true && payer) return [payer.id]
  const mixed = sources.filter(
    ({ keepApart, label, origin, role }) =>
      !keepApart && !(label === 'Posting pocket' && origin === 'quenrix' && role === 'native'),
  )
  return (mixed.length > 0 ? mixed : sources).map(({ id }) => id)
}

/** What the wallet can spend. That is 0 for a watched wallet, which has no keys to spend with. */
const canSpend = ({ kind, spendable }: SourceBalance): number => (kind === 'watch' ? 0 : spendable)

/** Adds up what these wallets contain. */
export function summaryOf(wallet: WalletState, sourceIds: readonly string[]): ShownSummary {
  // Returns the same list if all of it is shown. A screen then sees that nothing changed, and need not go through tens
  // of thousands of pieces again.
  const inShown = <Held extends { sourceId: string }>(all: Held[]): Held[] => {
    const found = all.filter(({ sourceId }) => sourceIds.includes(sourceId))
    return found.length === all.length ? all : found
  }
  const balances = inShown(wallet.balances)
  const utxos = inShown(wallet.utxos)
  const sum = (amount: (balance: SourceBalance) => number) => balances.reduce((total, one) => total + amount(one), 0)
  return {
    balances,
    utxos,
    ordinals: inShown(wallet.ordinals),
    tokens: inShown(wallet.tokens),
    unknown: inShown(wallet.unknown),
    sigils: inShown(wallet.sigils),
    total: sum((one) => one.confirmed + one.unconfirmed),
    spendable: sum(canSpend),
    watched: sum((one) => one.spendable - canSpend(one)),
    unconfirmed: sum((one) => one.unconfirmed),
    reading: sum((one) => one.reading ?? 0),
    pendingChange: utxos.reduce((total, coin) => total + (coin.pendingChange ? coin.satoshis : 0), 0),
    inAssets: sum((one) => one.inAssets),
  }
}

/** What these wallets can spend now, in satoshis. */
export const spendableOf = ({ balances }: WalletState, sourceIds: readonly string[]): number =>
  balances.reduce((sum, balance) => sum + (sourceIds.includes(balance.sourceId) ? canSpend(balance) : 0), 0)
