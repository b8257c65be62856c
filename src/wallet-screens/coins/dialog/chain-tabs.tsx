/*
 * Chooses what a chain's coin shows in each tab, after warning if that chain is silent. `Tab`
 * first needs the wallet's address on the chain; without one it shows a reason or a spinner,
 * whatever the tab. With one, it hands the balance, prices and address to the receive card, the
 * send form or the swap panel. The forms report back through callbacks that make the hub read
 * again, and through `busy` and `setBusy`, which pass through untouched.
 */
import { type ChainCoin, chainAccountAddress } from '#chains/catalogue/coins.ts'
import type { AssetTab } from '#common/types/coins.ts'
import type { ChainId } from '#common/types/facade-services.ts'
import { type CoinsHub, formatChainAmount } from '#ui/coins/coins-hub.ts'
import type { ChainHoldings } from '#ui/coins/use-chain-balances.ts'
import { Notice } from '#ui/notice.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { ChainSendForm } from '../send/chain-send-form.tsx'
import type { Busy } from '../send/use-send-form.ts'
import { isZortaChain } from '../swap/start-swap.ts'
import { ZortaSwapPanel } from '../swap/zorta-swap-panel.tsx'
import { ChainReceive } from './receive.tsx'

interface ChainTabsProps extends Busy {
  hub: CoinsHub
  coin: ChainCoin
  tab: AssetTab
  startAmount: string
  startPayBsv: boolean
  /** The satoshis that the wallet can spend. */
  spendable: number
}

/** The tabs to receive, send and swap a coin of another chain. */
export function ChainTabs(props: ChainTabsProps) {
  // The notice stands above the tab and doesn't replace it, so the user can still see their
  // address while the chain is silent.
  const { hub, coin } = props
  return (
    <>
      {hub.chains.silent?.includes(coin.id) && (
        <Notice tone="warn">
          {coin.on} is not answering just now. Anything you have there is safe, and anything new shows once it answers.
        </Notice>
      )}
      <Tab {...props} />
    </>
  )
}

/** How much USDC needs this coin to pay its fees: "20 USDC". null if there is none, or if the amount is unknown. */
function usdcFedBy(id: ChainId, balances: ChainHoldings['balances']): string | null {
  // Just these two chains carry a USDC balance here. Number turns null into 0 and undefined into
  // NaN, and neither is above 0, so an unread balance gives null like an empty one.
  const held = id === 'sol' ? balances?.usdcSol : id === 'eth' ? balances?.usdcEth : null
  return Number(held) > 0 ? `${formatChainAmount(held)} USDC` : null
}

function Tab({ hub, coin, tab, startAmount, startPayBsv, spendable, ...busy }: ChainTabsProps) {
  const { chains, rate } = hub
  const { accounts, balances, prices } = chains
  const { id, sym, on, inside } = coin
  const address = chainAccountAddress(accounts, id)
  // Joins "not read yet" and "could not be read" into null, so the forms have one unknown case to
  // handle.
  const balance = balances?.[id] ?? null

  // `why` tells a wallet that can't have this address, such as one of a single key, from one whose
  // addresses are still being read.
  if (!address) return accounts?.why ? <p>{accounts.why}</p> : <Spinner label="Reading this wallet's addresses…" />
  if (tab === 'receive') return <ChainReceive coin={coin} address={address} />
  if (tab === 'send')
    return (
      <ChainSendForm
        coin={coin}
        balance={balance}
        prices={prices}
        needsFuel={usdcFedBy(id, balances)}
        onSent={chains.reload}
        onDone={hub.close}
        {...busy}
      />
    )
  // `isZortaChain` also narrows the type of `id`, and `{ ...coin, id }` below carries the narrower
  // type into the panel.
  if (coin.zorta && isZortaChain(id)) {
    return (
      <ZortaSwapPanel
        coin={{ ...coin, id }}
        address={address}
        sourceId={accounts?.sourceId ?? null}
        balance={balance}
        bsvSats={spendable}
        rate={rate}
        usd={prices[id]}
        startAmount={startAmount}
        startPayBsv={startPayBsv}
        onDone={() => {
          // A swap moves both sides, so the chain's balances and the hub's own holdings are read
          // again. After sending, the chain's alone are.
          chains.reload()
          hub.reload()
        }}
        onLaunched={({ token, symbol, icon }) =>
          hub.open({ kind: 'token', id: token, sym: symbol, ...(icon && { icon }) }, 'swap')
        }
        {...busy}
      />
    )
  }
  // Reached for "swap" with a coin that has no swap; `TabContent` handles "buy" before it gets
  // here.
  return (
    <p className="quiet">
      Zorta doesn't swap {sym}
      {inside && ` on ${on}`} yet. It swaps SOL, HYPE and BELLS with BSV, so the way to BSV today is through SOL. Hold
      and send {sym} here meanwhile.
    </p>
  )
}
