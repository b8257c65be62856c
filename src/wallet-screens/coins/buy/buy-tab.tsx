import { chainAccountAddress, chainById } from '#chains/catalogue/coins.ts'
import type { AssetRef } from '#common/types/coins.ts'
import type { CoinsHub } from '#ui/coins/coins-hub.ts'
import { Spinner } from '#ui/spinner.tsx'
import { isBuyable } from './buyable.ts'
import { CardBuyPanel } from './card-buy-panel.tsx'

/** Buys an asset with dollars. For BSV, the user buys SOL first, and then swaps it. */
export function BuyTab({ hub, asset }: { hub: CoinsHub; asset: AssetRef }) {
  const chain = asset.kind === 'bsv' ? 'sol' : asset.kind === 'chain' ? asset.chain : ''
  const coin = chainById(chain)
  if (!coin || !isBuyable(chain)) return null
  const forBsv = asset.kind === 'bsv'
  const { chains, open } = hub
  if (!chains.accounts) return <Spinner label="Reading this wallet's addresses…" />
  const address = chainAccountAddress(chains.accounts, chain)
  return (
    <CardBuyPanel
      // A new address needs a new panel, since a purchase is followed for one address.
      key={address}
      coin={chain}
      sym={forBsv ? 'BSV' : coin.sym}
      chainName={coin.on}
      address={address}
      forBsv={forBsv}
      explorer={coin.tx}
      onArrived={chains.reload}
      onSwap={(amount) => open({ kind: 'chain', chain: 'sol' }, 'swap', { amount })}
    />
  )
}
