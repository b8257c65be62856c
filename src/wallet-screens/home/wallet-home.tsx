import { type ReactNode, useState } from 'react'
import { readStored, writeStored } from '#common/storage/storage.ts'
import { formatBsv } from '#common/texts/money.ts'
import { useWaitingPayments } from '#ui/coins/waiting-payments.ts'
import { Button, IconButton } from '#ui/controls/button.tsx'
import { Tabs } from '#ui/frame/tabs.tsx'
import { Icon } from '#ui/icon.tsx'
import { ActivityList } from '../activity/activity-list.tsx'
import { WaitingCard } from '../receive/waiting-card.tsx'
import styles from './home.module.css'
import { HomePills } from './home-pills.tsx'

const TAB_KEY = 'quenrix.wallet.home2'

interface WalletHomeProps {
  /** How many wallets there are. */
  wallets: number
  onImport: () => void
  onSend: () => void
  onReceive: () => void
  /** Called when the user has accepted a payment, so that the new balance can be shown. */
  onRefresh: () => void
  onHistory: () => void
  /** The wallets whose activity is shown; null for all. */
  activitySourceIds: string[] | null
  activityKey: string
  /** False without a network, since nothing can be sent then. */
  canSend?: boolean
  /** The balance; not set while the user has folded it away. */
  balance?: ReactNode
  /** Notices about the wallets. */
  notes?: ReactNode
  tokensView: ReactNode
  /** The view of collectibles and other assets. Without it, only `tokensView` is shown. */
  assets?: ReactNode
  assetCount?: number
  /** Whether there are more assets than `assetCount`. */
  hasMoreAssets?: boolean
}

/** The home screen: the balance, buttons to send and receive, and a list of what the wallet holds. */
export function WalletHome(props: WalletHomeProps) {
  const { wallets, onImport, onSend, onReceive, onRefresh, onHistory, activitySourceIds, activityKey } = props
  const [activityOpen, setActivityOpen] = useState(false)
  const { list, said, working, isMoved, accept, decline } = useWaitingPayments({
    taken: ({ token }) => `${formatBsv(token.amount)} BSV is yours.`,
    onTaken: onRefresh,
    version: wallets,
  })
  if (wallets === 0) {
    return (
      <section className={styles.welcome}>
        <h1>Welcome</h1>
        <p>A wallet is a key. Make one, or bring one.</p>
        <Button kind="main" onClick={onImport}>
          Get started
        </Button>
      </section>
    )
  }
  return (
    <div className={styles.home}>
      <h1 className="unseen">Your wallet</h1>
      {props.balance}
      {list && list.length > 0 && (
        <section aria-label="Payments waiting for you" className={styles.waiting}>
          {list.map((payment) => (
            <WaitingCard
              key={payment.messageId}
              payment={payment}
              isMoved={isMoved}
              working={working}
              accept={accept}
              decline={decline}
              words={`${formatBsv(payment.token.amount)} BSV was sent to you`}
              no="Send back"
              sudden
            />
          ))}
        </section>
      )}
      <HomePills
        canSend={props.canSend ?? true}
        activity={activityOpen}
        onSend={onSend}
        onReceive={onReceive}
        onActivity={() => setActivityOpen(!activityOpen)}
      />
      {activityOpen && (
        <section aria-label="Activity" className={styles.panel}>
          <header>
            <h2>Activity</h2>
            <IconButton label="Close Activity" onClick={() => setActivityOpen(false)}>
              <Icon name="close" size={20} />
            </IconButton>
          </header>
          <ActivityList compact limit={12} sourceIds={activitySourceIds} refreshKey={activityKey} />
          <Button kind="quiet" onClick={onHistory}>
            All activity →
          </Button>
        </section>
      )}
      {/* This text comes below the buttons, so that they don't move when it appears. */}
      {said && (
        <p role="status" className={styles.said}>
          {said}
        </p>
      )}
      {props.notes && <div className={styles.notes}>{props.notes}</div>}
      <Holdings
        tokens={props.tokensView}
        assets={props.assets}
        assetCount={props.assetCount ?? 0}
        hasMore={props.hasMoreAssets === true}
      />
    </div>
  )
}

type HomeTab = 'tokens' | 'assets'

interface HoldingsProps {
  tokens: ReactNode
  assets: ReactNode
  assetCount: number
  hasMore: boolean
}

function Holdings({ tokens, assets, assetCount, hasMore }: HoldingsProps) {
  const [tab, setTab] = useState<HomeTab>(() => (readStored(TAB_KEY) === 'assets' ? 'assets' : 'tokens'))
  if (!assets) return tokens
  const choose = (chosen: HomeTab) => {
    setTab(chosen)
    writeStored(TAB_KEY, chosen)
  }
  return (
    <div>
      <Tabs
        label="Your tokens or what you own"
        options={{
          tokens: 'Tokens',
          assets: (
            <>Assets {assetCount > 0 && <small>{`${assetCount.toLocaleString()}${hasMore ? '+' : ''}`}</small>}</>
          ),
        }}
        value={tab}
        onChange={choose}
      />
      {tab === 'tokens' ? tokens : assets}
    </div>
  )
}
