import { type ReactNode, useState } from 'react'
import { groupDigits } from '#common/texts/numbers.ts'
import type {
  Coin,
  CollectionRecord,
  Piece,
  PublicSource,
  SigilAsset,
  TokenHolding,
  UnknownOutput,
  WalletState,
} from '#common/types/wallet.ts'
import { Button } from '#ui/controls/button.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Empty } from '#ui/empty.tsx'
import { Tabs } from '#ui/frame/tabs.tsx'
import { TaskPage } from '#ui/frame/task-page.tsx'
import { Notice } from '#ui/notice.tsx'
import { useBackKey } from '#ui/page/use-back-key.ts'
import { type PiecesRead, piecesRead } from '#ui/reading/no-pieces.tsx'
import { useAction } from '#ui/use-action.ts'
import { useRead } from '#ui/use-read.ts'
import { TestCoinsPanel } from '../send/test-coins/test-coins-panel.tsx'
import styles from './assets-view.module.css'
import { useAllPieces } from './items/use-all-pieces.ts'
import { useItems } from './items/use-items.ts'
import { CoinRows } from './others/coin-rows.tsx'
import { RunTokenList } from './others/run-token-list.tsx'
import { TokenRows } from './others/token-rows.tsx'
import { UnknownRows } from './others/unknown-rows.tsx'
import { PickBar } from './picking/pick-bar.tsx'
import { usePicking } from './picking/use-picking.ts'
import { PieceTab } from './piece-tab.tsx'
import { useBrowsing } from './shown/use-browsing.ts'
import { walletLook } from './wallets.ts'

/** The assets to show: those of all wallets, or only of the one that the user chose. */
interface HeldAssets {
  utxos: readonly Coin[]
  ordinals: readonly Piece[]
  tokens: readonly TokenHolding[]
  unknown: readonly UnknownOutput[]
  sigils: readonly SigilAsset[]
}

interface AssetsViewProps {
  wallet: PiecesRead
  held: HeldAssets
  /**
   * How many pieces of each large collection the wallet's state leaves out. Counts all wallets, even if `held` is about
   * a single one.
   */
  left: WalletState['ordinalsMore']
  shownSourceIds: readonly string[]
  collections: readonly CollectionRecord[]
  sources: readonly PublicSource[]
  /** Whether one of the shown wallets holds more than was loaded. */
  truncated: boolean
  onImport: () => void
  onState: (state: WalletState) => void
  /**
   * Opens the full assets page. Only set on the home screen, which shows the assets without tools to find, pick or burn
   * them.
   */
  onManage?: () => void
  /** Opens the screen for tokens. Only set on the home screen. */
  onTokens?: () => void
  /** Leads back from the full assets page to the wallet. Not set on the home screen. */
  onBack?: () => void
}

const KINDS = ['ordinals', 'zevizo', 'tokens', 'run', 'coins', 'unknown'] as const
type Tab = (typeof KINDS)[number]

/** Shows what the wallets hold: pieces by collection, tokens, and the single coins. */
export default function AssetsView(props: AssetsViewProps) {
  const { wallet, held, collections, sources, truncated, onImport, onState, onManage, onTokens, onBack } = props
  const simple = onManage !== undefined
  const hasPieces = held.ordinals.length + held.sigils.length + Object.keys(props.left ?? {}).length > 0
  // The full page begins with the tab for coins if there are coins but no pieces.
  const [tab, setTab] = useState<Tab>(() => (simple || hasPieces || held.utxos.length === 0 ? 'ordinals' : 'coins'))
  const [more, setMore] = useState(tab === 'coins')
  const wallets = walletLook(sources)
  const ordinals = useAllPieces(held.ordinals, props.left, props.shownSourceIds)
  const items = useItems(ordinals, held.sigils, wallets, sources[0]?.id)
  const picking = usePicking()
  const browsing = useBrowsing()
  useBackKey(picking.on, picking.toggleMode)

  const runOutputs = held.unknown.filter(({ guess }) => guess?.startsWith('RUN token'))
  const runKey = runOutputs
    .map(({ outpoint }) => outpoint)
    .sort()
    .join()
  const runTokens = useRead(tab === 'run' ? runKey : null, () => window.quenrix.wallet.runTokens())

  const [identified, setIdentified] = useState<ReadonlyMap<string, UnknownOutput>>(new Map())
  const identify = useAction(async () => {
    const found = await window.quenrix.wallet.identifyUnknown(12)
    setIdentified((known) => new Map([...known, ...found.map((output) => [output.outpoint, output] as const)]))
  })
  const unknown = held.unknown.filter(({ outpoint }) => !isPlain(identified.get(outpoint)))

  const frame = (content: ReactNode) =>
    onBack ? (
      <TaskPage
        title="Assets"
        back="The wallet"
        onBack={onBack}
        tool={
          sources.length > 0 && (
            <Button
              kind="quiet"
              className={styles.more}
              aria-pressed={more}
              onClick={() => {
                setMore(!more)
                if (more && (tab === 'coins' || tab === 'unknown')) setTab('ordinals')
              }}
            >
              {more ? 'Less' : 'More'}
            </Button>
          )
        }
      >
        <div className={`${styles.view} ${styles.full}`}>{content}</div>
      </TaskPage>
    ) : (
      <div className={styles.view}>{content}</div>
    )

  if (sources.length === 0) {
    return frame(
      <Empty
        title="Nothing here yet"
        text="Add a recovery phrase or private key and Quenrix will find whatever it controls."
        action={
          <Button kind="main" onClick={onImport}>
            Add a wallet
          </Button>
        }
      />,
    )
  }

  const withMore = more || tab === 'coins' || tab === 'unknown'
  /** The number to show on a tab. An empty list only shows a 0 if all pieces were read. */
  const countOf = ({ length }: readonly unknown[]) => (length > 0 || piecesRead(wallet) === 'all' ? length : undefined)
  const tabs: Partial<Record<Tab, ReactNode>> = {
    ordinals: <Counted name="Ordinals" count={countOf(ordinals)} />,
    zevizo: <Counted name="Zevizo" count={countOf(held.sigils)} />,
    ...((held.tokens.length > 0 || (simple && onTokens)) && {
      tokens: <Counted name="Tokens" count={held.tokens.length || undefined} />,
    }),
    ...(runOutputs.length > 0 && { run: <Counted name="RUN" count={runOutputs.length} /> }),
    ...(withMore && {
      coins: <Counted name="Coins" count={held.utxos.length} />,
      unknown: <Counted name="Unidentified" count={countOf(unknown)} />,
    }),
  }
  // The chosen tab is gone if its last item is gone. Show the ordinals instead.
  const shown = tabs[tab] ? tab : 'ordinals'
  return frame(
    <>
      {truncated && (
        <Notice title="This wallet holds more than Quenrix loaded.">
          Raise the limit in Settings to load everything.
        </Notice>
      )}
      <TestCoinsPanel sources={sources} onState={onState} />
      {simple ? (
        <div className={styles.kinds}>
          {/* Plain buttons instead of tabs, since the home has tabs right above. */}
          {KINDS.filter((kind) => tabs[kind]).map((kind) => (
            <Pill
              key={kind}
              pressed={kind === shown}
              onClick={() => (kind === 'tokens' && onTokens ? onTokens() : setTab(kind))}
            >
              {tabs[kind]}
            </Pill>
          ))}
          {/* This button stands above the collections, since there may be hundreds of them. */}
          {(hasPieces || held.utxos.length > 0) && (
            <Button kind="quiet" className={styles.manage} onClick={onManage}>
              {hasPieces ? 'Manage: select many, filter, coins' : 'See your coins one by one'}
            </Button>
          )}
        </div>
      ) : (
        <Tabs label="What you own" options={tabs} value={shown} onChange={setTab} />
      )}
      {(shown === 'ordinals' || shown === 'zevizo') && (
        <PieceTab
          kind={shown}
          wallet={wallet}
          items={items[shown]}
          all={items.ordinals}
          pieces={ordinals}
          simple={simple}
          collections={collections}
          sources={sources}
          wallets={wallets}
          picking={picking}
          browsing={browsing}
          onState={onState}
        />
      )}
      {shown === 'tokens' && <TokenRows tokens={held.tokens} wallets={wallets} />}
      {shown === 'run' && <RunTokenList held={runOutputs.length} read={runTokens} wallets={wallets} />}
      {shown === 'coins' && <CoinRows coins={held.utxos} wallets={wallets} />}
      {shown === 'unknown' && (
        <UnknownRows
          outputs={unknown}
          identified={identified}
          busy={identify.busy}
          error={identify.error}
          onIdentify={identify.run}
          wallets={wallets}
        />
      )}
      {picking.on && <PickBar picking={picking} onState={onState} />}
    </>,
  )
}

const Counted = ({ name, count }: { name: string; count: number | undefined }) => (
  <>
    {name} {count !== undefined && <small>{groupDigits(count)}</small>}
  </>
)

/** Whether an output was looked at and holds nothing but money. */
const isPlain = (found: UnknownOutput | undefined): boolean => /plain output/i.test(found?.guess ?? '')
