// Zevizo: the Twetch collectibles that the user holds, Twetch's market for them, and the user's Twetch accounts.
import { useEffect, useState } from 'react'
import { listen } from '#common/events.ts'
import { parseJson } from '#common/json.ts'
import type { At } from '#common/open-app.ts'
import { maybe, readAs, record, text } from '#common/shape.ts'
import type { MarketCollection, MarketToken } from '#common/types/twetch-market.ts'
import type { SigilAsset, WalletState } from '#common/types/wallet.ts'
import { Button, IconButton } from '#ui/controls/button.tsx'
import { AppTop, Page, Places } from '#ui/frame/app-frame.tsx'
import { Tabs } from '#ui/frame/tabs.tsx'
import { Told } from '#ui/frame/told.tsx'
import { Icon } from '#ui/icon.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useAt } from '#ui/use-at.ts'
import { useRead } from '#ui/use-read.ts'
import { useToldWork } from '#ui/use-work.ts'
import { Accounts } from './accounts/accounts.tsx'
import { HeldView } from './held/held-view.tsx'
import { SigilDetail } from './held/sigil-detail.tsx'
import { CollectionView } from './market/collection-view.tsx'
import { Explore } from './market/explore.tsx'
import { TokenDetail } from './market/token-detail.tsx'
import { findCollection } from './sigils.ts'
import styles from './twetch.module.css'

/**
 * The value also serves as the page's key and label while no collection is open.
 */
type Tab = 'yours' | 'explore' | 'twetch'

/**
 * What another app may ask for, as JSON in `at.place`: `{"sendTo":"#13"}` starts picking a piece
 * for user 13. Both fields may be missing.
 */
const Target = record({ collection: maybe(text), sendTo: maybe(text) })

export default function Zevizo({ at }: { at?: At | null }) {
  const [tab, setTab] = useState<Tab>('yours')
  // The newest state from a refresh, the wallet's event, a sent piece or the accounts page. Null
  // until one of them has come.
  const [told, setState] = useState<WalletState | null>(null)
  // The id or name of a collection that still has to be looked up, in lower case; null if none is
  // waiting.
  const [wanted, want] = useState<string | null>(null)
  // The recipient that a target named. It lasts until the user cancels or a piece has been sent.
  const [sendTo, setSendTo] = useState<string | null>(null)
  const [collection, openCollection] = useState<MarketCollection | null>(null)
  // The piece whose details are open. Its outpoint is their key, so another piece starts with
  // fresh details and no half-typed recipient.
  const [held, openHeld] = useState<SigilAsset | null>(null)
  // Drawn only together with `collection`, so it does not show once that is closed.
  const [token, look] = useState<MarketToken | null>(null)
  const { tell, news, ...work } = useToldWork()
  const read = useRead('state', () => window.quenrix.wallet.state())
  const market = useRead('collections', () => window.quenrix.wallet.twetchMarket('collections'), {
    isEmpty: () => false,
  })
  // `told` wins even if the first read ends later, so a slow read can't bring back an older state.
  const state = told ?? read.data
  // Empty while the wallet is being read. So Explore can be used before that, and the tab shows no
  // count.
  const sigils = state?.sigils ?? []
  // Without a state, this is an empty map, and a piece's details fall back to "a wallet".
  const labels = new Map(state?.sources.map(({ id, label }) => [id, label]))

  // If a target names both a collection and a recipient, the collection wins and the recipient is
  // ignored. A place that can't be read as a target changes nothing.
  useAt(at, (place) => {
    const target = readAs(Target, parseJson(place))
    if (!target) return
    look(null)
    if (target.collection !== undefined) {
      // Close what is open first: it lies over the page or fills it, and would hide the list while
      // the wanted collection is not found yet.
      openHeld(null)
      openCollection(null)
      want(target.collection.toLowerCase())
      setTab('explore')
    } else if (target.sendTo !== undefined) {
      // An open collection is kept, and shows again when the user returns to Explore.
      setSendTo(target.sendTo)
      setTab('yours')
    }
  })
  // `listen` returns the function that stops it, which React calls when the app closes.
  useEffect(() => listen('quenrix:wallet-changed', setState), [])

  // The user may have asked for a collection before the market had answered, so open it once both are known.
  useEffect(() => {
    if (wanted === null || !market.data) return
    // If Twetch lists no such collection, this gives null and the user stays on the list.
    openCollection(findCollection(market.data, wanted) ?? null)
    // Forget the wish once it is handled. Otherwise, newly read market data would open the
    // collection again after the user had left it.
    want(null)
  }, [wanted, market.data])

  // Reads the wallet again, but not the market.
  const refresh = () => work.run(async () => setState(await window.quenrix.wallet.refresh()))
  const tools = (
    <IconButton
      className={styles.tool}
      label={work.busy ? 'Reading…' : 'Refresh'}
      disabled={work.busy}
      onClick={refresh}
    >
      <Icon name="resync" size={20} />
    </IconButton>
  )
  // A collection can stay open behind another tab, so the tab counts too. This also picks the
  // page's key: entering or leaving a collection mounts a new page, and nothing of the old page's
  // state is carried over.
  const isInside = tab === 'explore' && collection !== null

  return (
    <>
      {isInside ? (
        <AppTop title={collection.name} back="All collections" onBack={() => openCollection(null)} tools={tools} />
      ) : (
        <>
          <AppTop title="Zevizo" tools={tools} />
          <Places>
            <Tabs<Tab>
              small
              label="Zevizo"
              options={{
                yours: sigils.length > 0 ? <>Yours {sigils.length}</> : 'Yours',
                explore: 'Explore',
                twetch: 'Twetch',
              }}
              value={tab}
              onChange={setTab}
            />
          </Places>
        </>
      )}
      <Page key={isInside ? collection.id : tab} label={isInside ? collection.name : tab}>
        {tab === 'yours' && sendTo !== null && (
          <div className={styles.bar}>
            <p>Pick a Derev to send to {sendTo}.</p>
            <Button kind="quiet" onClick={() => setSendTo(null)}>
              Cancel
            </Button>
          </div>
        )}
        {isInside ? (
          <CollectionView collection={collection} sigils={sigils} onOpen={openHeld} onLook={look} />
        ) : tab === 'explore' ? (
          <Explore market={market} sigils={sigils} onOpen={openCollection} />
        ) : state ? (
          tab === 'yours' ? (
            <HeldView wallet={state} sigils={sigils} labels={labels} onOpen={openHeld} />
          ) : (
            <Accounts state={state} onState={setState} />
          )
        ) : (
          <ReadView read={read} loading="Reading your wallet…" empty="">
            {() => null}
          </ReadView>
        )}
      </Page>
      <Told {...news} />
      {held && (
        <SigilDetail
          key={held.outpoint}
          sigil={held}
          label={labels.get(held.sourceId) ?? 'a wallet'}
          collections={market.data ?? []}
          sendTo={sendTo}
          onClose={() => openHeld(null)}
          onSent={(after) => {
            // Also end the choice of a recipient, or the next piece opened would be offered to the
            // same user. `after` is the wallet's state without the sent piece, so no new read is
            // needed.
            openHeld(null)
            setSendTo(null)
            setState(after)
          }}
        />
      )}
      {collection && token && <TokenDetail collection={collection} token={token} onClose={() => look(null)} />}
    </>
  )
}
