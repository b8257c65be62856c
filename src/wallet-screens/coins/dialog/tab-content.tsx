import { useEffect, useEffectEvent } from 'react'
import { CHAIN_COINS, chainById } from '#chains/catalogue/coins.ts'
import { every } from '#common/clock.ts'
import type { AssetTab } from '#common/types/coins.ts'
import { TokenSwapPanel } from '../../tokens/swap/token-swap-panel.tsx'
import { BuyTab } from '../buy/buy-tab.tsx'
import { BsvSendForm } from '../send/bsv-send-form.tsx'
import { MneeSendForm } from '../send/mnee-send-form.tsx'
import { TokenSendForm } from '../send/token-send-form.tsx'
import type { Busy } from '../send/use-send-form.ts'
import type { AssetDialogProps } from './asset-dialog.tsx'
import { ChainTabs } from './chain-tabs.tsx'
import { BsvReceive, IdentityReceive } from './receive.tsx'

const LOOK_MS = 15_000

type TabContentProps = Omit<AssetDialogProps, 'startTab' | 'onClose' | 'Guard'> & Busy & { tab: AssetTab }

/** The content of the tabs in an asset's dialog. This file is only loaded when the first dialog opens. */
export default function TabContent(props: TabContentProps) {
  const { hub, asset, tab, startAmount, startPayBsv, busy, setBusy } = props
  const working = { busy, setBusy }
  const isAwaited = tab === 'receive' && asset.kind !== 'bsv'
  const look = useEffectEvent(() => {
    // A new reading cancels the one that is running, so let that end first. It takes longer than `LOOK_MS` to find out
    // that a chain is silent, and the user has to be told.
    if (asset.kind !== 'chain' || !hub.chains.isReading) hub.reload()
  })
  // While the user shows their address, look often whether money has arrived. For BSV, the wallet itself does that.
  useEffect(() => (isAwaited ? every(LOOK_MS, () => look()) : undefined), [isAwaited])
  if (tab === 'buy') return <BuyTab hub={hub} asset={asset} />
  switch (asset.kind) {
    case 'chain': {
      const coin = chainById(asset.chain)
      return (
        coin && (
          <ChainTabs
            hub={hub}
            coin={coin}
            tab={tab}
            startAmount={startAmount}
            startPayBsv={startPayBsv}
            spendable={props.spendable}
            {...working}
          />
        )
      )
    }
    case 'bsv': {
      if (tab === 'receive') return <BsvReceive />
      if (tab === 'swap') return <BsvSwap hub={hub} spendable={props.spendable} setBusy={setBusy} />
      const { sendBsv, spendable, elsewhere, sources, onState } = props
      return (
        <BsvSendForm
          hub={hub}
          sendBsv={sendBsv}
          spendable={spendable}
          elsewhere={elsewhere}
          sources={sources}
          onState={onState}
          {...working}
        />
      )
    }
    case 'mnee':
      if (tab === 'receive') return <IdentityReceive hub={hub} what="MNEE" />
      if (tab === 'send') return <MneeSendForm hub={hub} {...working} />
      return (
        <p className="quiet">
          MNEE has no swap here yet: each move of it needs MNEE's own co-signature, and the wallet has nobody holding
          both sides to swap with. Send and receive it here.
        </p>
      )
    case 'token':
      if (tab === 'receive') return <IdentityReceive hub={hub} what="tokens" />
      if (tab === 'send') return <TokenSendForm hub={hub} id={asset.id} {...working} />
      return (
        <TokenSwapPanel
          tokens={hub.rows ?? []}
          startId={asset.id}
          fixed
          bsvSats={props.spendable}
          rate={hub.rate}
          onBusy={setBusy}
          onDone={hub.reload}
        />
      )
  }
}

/** Swaps BSV with a token, or with a coin of another chain. */
function BsvSwap({ hub, spendable, setBusy }: Pick<TabContentProps, 'hub' | 'spendable' | 'setBusy'>) {
  const chains = hub.chains.accounts?.sol ? CHAIN_COINS.filter(({ zorta }) => zorta) : []
  return (
    <TokenSwapPanel
      tokens={hub.rows ?? []}
      startId=""
      bsvSats={spendable}
      rate={hub.rate}
      onBusy={setBusy}
      onDone={hub.reload}
      chains={chains}
      onChain={(chain, amount) => hub.open({ kind: 'chain', chain }, 'swap', { amount, payBsv: true })}
    />
  )
}
