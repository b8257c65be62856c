/*
 * Shows the tokens of all the user's wallets together, with their worth and the tools to trade
 * them. The identities are read first; their addresses, with those where tokens are known to lie,
 * decide what the token index is asked. Its answer is combined with the amounts counted last, and
 * the resulting rows feed the total, the list and the tools. Using another wallet changes the
 * signer and reads the identities again, which moves the active one everywhere on the screen.
 */
import { useState } from 'react'
import { MNEE_TOKEN_ID } from '#chains/catalogue/mnee-amounts.ts'
import { openApp } from '#common/open-app.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import { withoutStop } from '#common/texts/without-stop.ts'
import type { HeldToken } from '#common/types/coins.ts'
import type { Identity } from '#common/types/facade-wallet.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { identityAddressesOf, setSignerIdentity } from '#people/signer.ts'
import { readTokensWithWorth } from '#pieces/coins/held-worth.ts'
import { withLastCounted } from '#pieces/coins/last-counted.ts'
import { readSatsPerUsd } from '#reader/rate.ts'
import { useSatsPerUsd } from '#ui/coins/bsv-price.ts'
import { IconButton } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { LongRows } from '#ui/lists/long-rows.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useAction } from '#ui/use-action.ts'
import { useRead } from '#ui/use-read.ts'
import styles from './held/held.module.css'
import { usableHoldings } from './held/holdings.ts'
import { formatHoldingValue } from './held/texts.ts'
import { TokenRow } from './held/token-row.tsx'
import { MneeCard } from './mnee/mnee-card.tsx'
import { TokenToolsPanel } from './tools/token-tools-panel.tsx'

/** The screen for tokens: the user's MNEE, their other tokens, and forms to trade them. */
export default function TokensView({ state }: { state: WalletState }) {
  const { sources, settings, tokens } = state
  // Changes when a wallet is added or removed or when another identity is chosen, so that the
  // identities and the rate are read again.
  const version = `${sources.length} ${settings.identitySourceId}`
  const identities = useRead('identities', () => window.quenrix.wallet.identities(), { version })
  const rate = useSatsPerUsd(useRead('rate', readSatsPerUsd, { version }).data)
  const ids = identities.data ?? []
  const active = ids.find((identity) => identity.active)

  // Goes to the MNEE card, without the addresses of other tokens that `holding` takes in.
  const own = identityAddressesOf(state, ids)
  const holding = identityAddressesOf(
    state,
    ids,
    tokens.map(({ address }) => address),
  )
  // Null holds the read back while there is nothing to ask or the identities are still loading.
  // Otherwise the first request would go out with an incomplete list of addresses.
  const held = useRead(holding.length > 0 && identities.state !== 'loading' ? holding : null, readTokensWithWorth, {
    // The amounts change after a sale or a payment, even before the wallet is read again.
    version: `${state.lastRefresh} ${tokens.map(({ id, amount }) => `${id}:${amount}`)}`,
  })
  // Undefined means still loading, which differs from an empty list. If the read failed, the rows
  // start from nothing and can only come from the amounts counted last.
  const rows = held.state === 'loading' ? undefined : withLastCounted(held.data ?? { tokens: [], failed: [] }, state)

  // The signer must be set before the identities are read again, or the old one could still come
  // back as active. If setting it fails, nothing is read and the error is shown.
  const use = useAction(async (sourceId: string) => {
    await setSignerIdentity(sourceId)
    identities.again()
  })
  const labelOf = addressLabels(state, ids)

  return (
    <div className={styles.screen}>
      <header className={styles.head}>
        <p>
          {`Every wallet here, together${ids.length > 1 ? `: ${ids.map(({ label }) => label).join(', ')}` : ''}.`}{' '}
          <Worth rows={rows ?? []} rate={rate} />
        </p>
        <IconButton label="Read them again" disabled={held.reading && holding.length > 0} onClick={held.again}>
          <Icon name="resync" size={19} />
        </IconButton>
      </header>
      <MneeCard ids={ids} addrs={own} />
      <ErrorLine text={held.error && `The tokens could not be read just now (${withoutStop(held.error)}).`} />
      <ErrorLine text={use.error} />
      <Unanswered addresses={held.data?.failed ?? []} labelOf={labelOf} />
      <Held
        rows={rows}
        rate={rate}
        ids={ids}
        labelOf={labelOf}
        isReading={held.state === 'loading' && (holding.length > 0 || identities.state === 'loading')}
        hasFailed={held.state === 'failed' && rows?.length === 0}
        isSwitching={use.busy}
        onUse={use.run}
      />
      <p className={styles.hint}>
        Sending, listing and buying use the wallet sites see{active ? `: ${active.label}` : ''}. A token in another
        wallet: <i>use this wallet</i> beside it first.
      </p>
      <TokenToolsPanel tokens={usableHoldings(tokens, active, rows ?? [])} />
    </div>
  )
}

/**
 * Returns a function that names the wallet of an address. For unknown addresses, it returns a short form of the
 * address.
 */
function addressLabels({ sources }: WalletState, ids: readonly Identity[]): (address: string) => string {
  // An address that occurs twice keeps the label set last, so the identities below win over the
  // labels of the sources.
  const labels = new Map(sources.flatMap(({ label, keys }) => keys.map(({ address }) => [address, label] as const)))
  for (const { identityAddress, label } of ids) labels.set(identityAddress, label)
  return (address) => labels.get(address) ?? shortMiddle(address, 6, 4)
}

/**
 * Adds up only the tokens that have a value; the others count as 0. Shows nothing if the sum is 0,
 * so tokens without a known price don't look worthless.
 */
function Worth({ rows, rate }: { rows: readonly HeldToken[]; rate: number }) {
  const sats = rows.reduce((sum, { valueSats }) => sum + (valueSats ?? 0), 0)
  if (sats <= 0) return null
  return (
    <>
      <b>{formatHoldingValue(sats, rate)}</b> in Quenrix's coins
    </>
  )
}

interface UnansweredProps {
  addresses: readonly string[]
  labelOf: (address: string) => string
}

function Unanswered({ addresses, labelOf }: UnansweredProps) {
  if (addresses.length === 0) return null
  // Counts addresses and not wallets: three addresses of one wallet give "3 addresses just now
  // (Savings)".
  const count = addresses.length === 1 ? 'one address' : `${addresses.length} addresses`
  // Name each wallet once, though it may have hundreds of these addresses.
  const labels = [...new Set(addresses.map(labelOf))].join(', ')
  return (
    <Notice tone="warn">{`The token index did not answer for ${count} just now (${labels}): ↻ to try again.`}</Notice>
  )
}

interface HeldProps {
  /**
   * Undefined while they are being read.
   */
  rows: readonly HeldToken[] | undefined
  rate: number
  ids: readonly Identity[]
  labelOf: (address: string) => string
  /**
   * False if there are no addresses to ask, so that a user without any sees the hint for an empty
   * list and not an endless spinner.
   */
  isReading: boolean
  /**
   * Whether the read failed and no earlier amounts could stand in for it.
   */
  hasFailed: boolean
  isSwitching: boolean
  onUse: (sourceId: string) => Promise<unknown>
}

/**
 * The order of the checks matters: "No tokens" may only appear once an answer is there. After a
 * failure the list stays blank, because the parent already shows the error. `row` collects the
 * props that go unchanged to each `TokenRow`.
 */
function Held({ rows = [], isReading, hasFailed, isSwitching, onUse, ...row }: HeldProps) {
  // The wallet whose button was clicked last. It isn't reset afterwards, so it is passed on only
  // while `isSwitching` is true.
  const [switching, setSwitching] = useState<string | null>(null)
  // MNEE has a card of its own above the list.
  const shown = rows.filter(({ id }) => id !== MNEE_TOKEN_ID)
  if (isReading) return <Spinner label="Reading your tokens from the chain…" />
  if (hasFailed) return null
  if (shown.length === 0)
    return <p className={styles.hint}>No tokens in any of your wallets yet. Buy some in Sundrel, or launch your own.</p>
  return (
    <LongRows label="Your tokens" items={shown} className="">
      {(token) => (
        <TokenRow
          key={token.id}
          {...row}
          token={token}
          switching={isSwitching ? switching : null}
          onUse={(sourceId) => {
            setSwitching(sourceId)
            // Not awaited, since the parent learns the end and any error from its own action.
            void onUse(sourceId)
          }}
          onTrade={token.quenrix ? () => openApp('coins', token.id) : undefined}
        />
      )}
    </LongRows>
  )
}
