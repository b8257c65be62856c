import { type ComponentType, type ReactNode, Suspense, useEffect, useReducer, useState } from 'react'
import { readMneeBalances } from '#chains/catalogue/mnee-reader.ts'
import { now } from '#common/clock.ts'
import { listen } from '#common/events.ts'
import type { AssetRef, AssetTab } from '#common/types/coins.ts'
import type { PublicSource, WalletState } from '#common/types/wallet.ts'
import { identityAddressesOf } from '#people/signer.ts'
import { readTokensWithWorth } from '#pieces/coins/held-worth.ts'
import { withLastCounted } from '#pieces/coins/last-counted.ts'
import { readSatsPerUsd } from '#reader/rate.ts'
import { useSatsPerUsd } from '#ui/coins/bsv-price.ts'
import { type CoinsHub, CoinsHubContext, firstTab, type Holdings, type SendBsv } from '#ui/coins/coins-hub.ts'
import { COINS_EVERY_MS, useChainBalances } from '#ui/coins/use-chain-balances.ts'
import { useRead } from '#ui/use-read.ts'
import { othersText } from '../../home/others-text.ts'
import type { Elsewhere } from '../../send/amount.ts'
import { AssetDialog } from '../dialog/asset-dialog.tsx'

interface CoinsHubProps {
  state: WalletState
  /** The wallets whose MNEE and tokens are counted; all of them if not set. */
  shownSourceIds?: readonly string[]
  /** The satoshis that the wallet holds. */
  total: number
  /** The satoshis that the wallet can spend. */
  spendable?: number
  elsewhere?: Elsewhere
  sendBsv?: SendBsv
  sources?: readonly PublicSource[]
  onState?: (state: WalletState) => void
  /** Catches errors in the tabs of the dialog, so that the rest of the page stays. */
  Guard?: ComponentType<{ name: string; children: ReactNode }>
  children?: ReactNode
}

/** How often to ask for the wallet's tokens. */
const TOKENS_EVERY_MS = 120_000

/**
 * How long the wallet's own first reading may take after an unlock. If it ends in time and finds the same amounts, the
 * tokens are not read a second time.
 */
const UNLOCK_READ_MS = 15_000

interface Asked {
  asset: AssetRef
  tab: AssetTab
  amount: string
  payBsv: boolean
}

/** Reads all balances and prices for the screens about coins. Also shows the dialog of the asset that they open. */
export default function CoinsHubProvider(props: CoinsHubProps) {
  const { state, total, children, spendable = total, sendBsv = payFromUsual, sources = state.sources } = props
  const { shownSourceIds = state.sources.map(({ id }) => id) } = props
  const { Guard = Suspense, onState = () => {}, elsewhere = { others: 0, watched: 0 } } = props
  const [reloads, reload] = useReducer((last: number) => last + 1, 0)
  const [asked, setAsked] = useState<Asked | null>(null)
  const [openings, setOpenings] = useState(0)
  const known = useHoldings(state, shownSourceIds, total, reloads, openings)
  useEffect(() => {
    const stop = listen('quenrix:resynced', reload)
    window.addEventListener('online', reload)
    return () => {
      stop()
      window.removeEventListener('online', reload)
    }
  }, [])

  const hub: CoinsHub = {
    ...known,
    others: othersText(known),
    reload,
    open: (asset, tab = firstTab(known, asset), { amount = '', payBsv = false } = {}) => {
      setAsked({ asset, tab, amount, payBsv })
      setOpenings((last) => last + 1)
    },
    close: () => setAsked(null),
  }
  return (
    <CoinsHubContext value={hub}>
      {children}
      {asked && (
        <AssetDialog
          // Start with a new dialog each time, even for the same asset.
          key={openings}
          hub={hub}
          sendBsv={sendBsv}
          spendable={spendable}
          elsewhere={elsewhere}
          sources={sources}
          onState={onState}
          Guard={Guard}
          asset={asked.asset}
          startTab={asked.tab}
          startAmount={asked.amount}
          startPayBsv={asked.payBsv}
          onClose={hub.close}
        />
      )}
    </CoinsHubContext>
  )
}

const payFromUsual: SendBsv = (to, satoshis, max) =>
  window.quenrix.wallet.send({ to, satoshis, ...(max && { sweep: true }) })

/**
 * Reads the money and tokens of the shown wallets. `openings` counts the opened dialogs: prices and other chains are
 * read again for each.
 */
function useHoldings(
  state: WalletState,
  shownSourceIds: readonly string[],
  total: number,
  reloads: number,
  openings: number,
): Holdings {
  const { sources, settings, tokens } = state
  const { identitySourceId } = settings
  const identities = useRead('identities', () => window.quenrix.wallet.identities(), {
    version: `${sources.length} ${identitySourceId}`,
  })
  const ids = identities.error === null ? (identities.data ?? []) : []
  const signing = ids.find((id) => id.active)

  // This text changes with each reload, and when the wallet can no longer read the chain, or can again. Prices, MNEE
  // and the other chains are then read again.
  const round = `${reloads} ${state.refreshWarning === null}`
  const read = useRead('rate', readSatsPerUsd, { version: `${sources.length} ${openings} ${round}` })
  const rate = useSatsPerUsd(read.data)
  const chains = useChainBalances(`${identitySourceId ?? signing?.sourceId ?? ''}:${round} ${openings}`)

  const isShown = ({ sourceId }: { sourceId: string }) => shownSourceIds.includes(sourceId)
  const shownIds = ids.filter(isShown)
  const own = identityAddressesOf(state, shownIds)
  const atTokens = tokens.filter(isShown).map(({ address }) => address)
  const holding = identityAddressesOf(state, shownIds, atTokens)
  // If other wallets are shown, this text changes, and `useRead` drops the old wallets' money at once.
  const shown = shownSourceIds.join()
  const areKnown = identities.state !== 'loading' && (ids.length > 0 || holding.length > 0)
  const [opened] = useState(now)
  // This text changes when the wallet itself finds other amounts of tokens. The reader is then asked again, too.
  const found = tokens.map(({ id, amount }) => `${id.slice(0, 8)}:${amount}`).join()
  const rows = useRead(areKnown ? shown : null, () => readTokensWithWorth(holding), {
    version: `${holding} ${reloads} ${found} ${Math.max(state.lastRefresh, opened + UNLOCK_READ_MS)}`,
    every: TOKENS_EVERY_MS,
  })
  const counted = withLastCounted(rows.data ?? { tokens: [], failed: [] }, { ...state, tokens: tokens.filter(isShown) })
  const mnee = useRead(ids.length > 0 ? shown : null, () => readMneeBalances(own), {
    version: `${own} ${round}`,
    every: COINS_EVERY_MS,
  })

  const phrases = new Set(sources.flatMap(({ id, kind }) => (kind === 'mnemonic' ? id : [])))
  return {
    state,
    total,
    ids,
    // Not set while the identities are being read, because the active identity may have changed.
    active: identities.reading ? undefined : signing,
    rows: rows.data || (rows.error && counted.length > 0) ? counted : null,
    rowsError: rows.error ?? (rows.data?.failed.length ? 'Some addresses were not read.' : null),
    mnee: mnee.data ?? null,
    mneeError: mnee.error,
    rate,
    chains: { ...chains, areElsewhere: !shownSourceIds.includes(chains.accounts?.sourceId ?? '') },
    hasOtherChains: shownIds.some(({ sourceId, active }) => !active && phrases.has(sourceId)),
  }
}
