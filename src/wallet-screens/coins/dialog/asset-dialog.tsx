/*
 * Draws the frame of an asset's dialog: the heading from `assetHeading`, a list of tokens for some
 * chains, the tabs, and a panel whose content is loaded on demand. The frame owns the chosen tab
 * and the `busy` flag. The content sets that flag through `setBusy` while it works, and the frame
 * then ignores changes of tab and clicks in the token list, and tells `TaskDialog`. The other
 * props pass through to the content unchanged.
 */
import { type ComponentType, lazy, type ReactNode, useState } from 'react'
import { chainById } from '#chains/catalogue/coins.ts'
import type { AssetRef, AssetTab } from '#common/types/coins.ts'
import type { PublicSource, WalletState } from '#common/types/wallet.ts'
import { CoinMark } from '#ui/coins/coin-mark.tsx'
import { type CoinsHub, type SendBsv, tokenListKeyOf } from '#ui/coins/coins-hub.ts'
import { Button } from '#ui/controls/button.tsx'
import { TaskDialog } from '#ui/dialogs/task-dialog.tsx'
import { Tabs } from '#ui/frame/tabs.tsx'
import { Icon } from '#ui/icon.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import type { Elsewhere } from '../../send/amount.ts'
import { canBuy } from '../buy/buyable.ts'
import { ChainTokenList } from '../lists/chain-token-list.tsx'
import styles from './asset-dialog.module.css'
import { assetHeading, explorerHostOf, useActivityUrl } from './asset-heading.ts'

/**
 * Suspends while it loads, so a Suspense boundary has to stand somewhere above it.
 */
const TabContent = lazy(() => import('./tab-content.tsx'))

export interface AssetDialogProps {
  hub: CoinsHub
  asset: AssetRef
  startTab: AssetTab
  startAmount: string
  startPayBsv: boolean
  onClose: () => void
  sendBsv: SendBsv
  spendable: number
  elsewhere: Elsewhere
  sources: readonly PublicSource[]
  onState: (state: WalletState) => void
  Guard: ComponentType<{ name: string; children: ReactNode }>
}

/**
 * The order of the keys is the order of the tabs on screen.
 */
const TABS: Readonly<Record<AssetTab, string>> = { receive: 'Receive', send: 'Send', swap: '⇄ Swap', buy: '$ Buy' }

/** The dialog of one asset: how much the wallet holds, and the ways to receive, send, swap and buy it. */
export function AssetDialog(props: AssetDialogProps) {
  const { hub, asset, onClose, Guard } = props
  // `startTab` counts at mounting only. A later change of the prop doesn't move the user to
  // another tab.
  const [tab, setTab] = useState(props.startTab)
  const [busy, setBusy] = useState(false)
  const { picture, letter, name, sub, amount, worth } = assetHeading(hub, asset)
  const coin = asset.kind === 'chain' ? chainById(asset.chain) : undefined
  // Undefined for BSV, MNEE and tokens, which have no `coin`, so the list is left out for them.
  const tokenList = coin && tokenListKeyOf(coin.id)
  // Splits off `buy`, so that it can be added back, in last place, just for assets that `canBuy`
  // accepts.
  const { buy, ...usual } = TABS

  // The worth takes the large line if it is known, with the amount below it. Otherwise the amount
  // moves up and `sub` takes the small line. The `key` on `Guard` remounts the panel for each tab,
  // so neither an error nor half-filled fields carry over to the next one.
  return (
    <TaskDialog title={name} onClose={onClose} busy={busy}>
      <div className={styles.head}>
        <CoinMark src={picture} letter={letter} size={48} />
        <p>
          <b>{worth ?? amount}</b>
          <small>{worth ? amount : sub}</small>
        </p>
        <ActivityButton hub={hub} asset={asset} name={sub === 'BSV' ? sub : name} />
      </div>
      {coin && tokenList && (
        <ChainTokenList
          data={hub.chains}
          chain={tokenList}
          coin={coin}
          onOpen={(chain) => !busy && hub.open({ kind: 'chain', chain })}
        />
      )}
      <Tabs
        label={`What to do with ${name}`}
        options={canBuy(asset) ? { ...usual, buy } : usual}
        value={tab}
        onChange={(next) => !busy && setTab(next)}
      />
      <div role="tabpanel" aria-label={TABS[tab]} className={styles.panel}>
        <Guard key={tab} name={name}>
          <TabContent {...props} tab={tab} busy={busy} setBusy={setBusy} />
        </Guard>
      </div>
    </TaskDialog>
  )
}

/**
 * Stays disabled as long as the address is unknown, which includes a wallet that has none on that
 * chain.
 */
function ActivityButton({ hub, asset, name }: { hub: CoinsHub; asset: AssetRef; name: string }) {
  const url = useActivityUrl(hub, asset)
  return (
    <Button
      kind="quiet"
      disabled={url === null}
      title={url ? `Your ${name} on ${explorerHostOf(url)}` : 'Reading your address…'}
      icon={<Icon name="pulse" size={16} />}
      onClick={() => url && openExternalUrl(url)}
    >
      Activity ↗
    </Button>
  )
}
