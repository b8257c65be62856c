// What the wallet says about a page of Twetch's site. The page is closed first, so it can neither see nor press this.

import { useEffect, useState } from 'react'
import { announce, listen } from '#common/events.ts'
import { openApp } from '#common/open-app.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { parseTwetchUrl } from '#people/twetch/addresses.ts'
import { Button } from '#ui/controls/button.tsx'
import { Sheet } from '#ui/dialogs/dialog.tsx'
import { useRead } from '#ui/use-read.ts'
import styles from '../twetch.module.css'
import { sharedTwetchCollections } from './collections.ts'
import { hereOf } from './here.ts'

interface TwetchLayerProps {
  /** The address of the page that was open. */
  url: string
  /** Whether to show a button for the app Rur Idezo. */
  halls: boolean
  onClose: () => void
  /** Opens the page again. */
  onBack: () => void
}

/**
 * Used until a wallet state has arrived, so the layer can be drawn at once, with its way back to
 * the page.
 */
const NOTHING: Pick<WalletState, 'sources' | 'sigils'> = { sources: [], sigils: [] }

/**
 * Combines three inputs into one sheet: the page's address, the wallet state and, for a collection
 * page, the market's collections. `hereOf` turns them into the main message, and the buttons below
 * depend on the state and on `halls`. An address that `parseTwetchUrl` does not recognise shows
 * nothing.
 */
export function TwetchLayer({ url, halls, onClose, onBack }: TwetchLayerProps) {
  const page = parseTwetchUrl(url)
  const [told, setTold] = useState<WalletState | null>(null)
  const read = useRead('state', () => window.quenrix.wallet.state())
  // The collections matter only for a collection page, so the key is null for other pages.
  const market = useRead(page?.kind === 'collection' ? 'collections' : null, sharedTwetchCollections)
  useEffect(() => listen('quenrix:wallet-changed', setTold), [])
  // Must stay below the hooks, since React needs the same hooks in the same order on each render.
  if (!page) return null

  // A state from the wallet-changed event wins over the one read at the start, even if that read
  // finishes later.
  const state = told ?? read.data ?? NOTHING
  const here = hereOf(page, state, market.data ?? [])
  // A source without test network data adds 0: 1000, missing and 500 give 1500. The button appears
  // only for a sum above 0.
  const testSats = state.sources.reduce((sum, { testnet }) => sum + (testnet?.satoshis ?? 0), 0)
  // Builds a press handler that closes the layer before it acts, so the layer does not lie over
  // the app, tab or page that opens next. Since the layer is gone by then, `next` must not depend
  // on it still being mounted.
  const leaveTo = (next: () => void) => () => {
    onClose()
    next()
  }
  const { target } = here ?? {}
  return (
    <Sheet title="Quenrix on Twetch" onClose={onClose}>
      <div className={styles.stack}>
        {here &&
          (target ? (
            <Button wide kind="main" title={here.tip} onClick={leaveTo(() => announce('quenrix:zevizo', target))}>
              {here.text}
            </Button>
          ) : (
            <p>{here.text}</p>
          ))}
        <Button wide onClick={leaveTo(() => openApp('zevizo'))}>
          Your Zevizo{state.sigils.length > 0 && ` · ${groupDigits(state.sigils.length)}`}
        </Button>
        {testSats > 0 && (
          <Button wide onClick={leaveTo(() => announce('quenrix:tab', 'assets'))}>
            {groupDigits(testSats)} test sats
          </Button>
        )}
        {halls && (
          <Button wide title="Endless halls of the network's posts and memes" onClick={leaveTo(() => openApp('halls'))}>
            Rur Idezo
          </Button>
        )}
        <Button wide kind="quiet" onClick={leaveTo(onBack)}>
          Back to Twetch
        </Button>
      </div>
    </Sheet>
  )
}
