import { useState } from 'react'
import type { Piece, WalletState } from '#common/types/wallet.ts'
import { Button } from '#ui/controls/button.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { Notice } from '#ui/notice.tsx'
import { useAction } from '#ui/use-action.ts'
import { type Trouble, troubleOf } from '../../send/trouble.ts'
import { TroubleNotice } from '../../send/trouble-notice.tsx'
import type { AssetItem } from '../items/item.ts'
import { ItemFan } from '../shown/item-art.tsx'
import styles from '../shown/tools.module.css'
import { burnedText, nothingBurned, sortForBurning, worthKeeping } from './burnable.ts'

const WARNING =
  'Each one sits on a single satoshi, and burning returns those satoshis as ordinary money. The inscriptions stay on chain forever, but your ownership of them is gone and cannot be undone. Sigil assets cannot be burned: they need their issuer. Numbers, names, land and what you bought are left out.'

interface BurnWarningProps {
  shown: readonly AssetItem[]
  onSelect: (selected: ReadonlySet<string>) => void
}

/** Above the pieces, while some are chosen for burning. */
export const BurnWarning = ({ shown, onSelect }: BurnWarningProps) => {
  const junk = shown.filter((item) => worthKeeping(item) === null)
  return (
    <>
      <Notice tone="warn" title="Burning destroys these permanently.">
        {WARNING}
      </Notice>
      <div className={styles.row}>
        <Pill onClick={() => onSelect(new Set(junk.map(({ key }) => key)))}>Select all shown ({junk.length})</Pill>
      </div>
    </>
  )
}

interface BurnBarProps {
  /** Those of every tab: whatever is on the screen, a user number is kept. */
  items: readonly AssetItem[]
  pieces: readonly Piece[]
  selected: ReadonlySet<string>
  onBusy: (busy: boolean) => void
  onState: (state: WalletState) => void
  /** It is over, with what came of it. */
  onDone: (said: string | null) => void
}

/** Turns the selected pieces into money, for ever. */
export function BurnBar({ items, pieces, selected, onBusy, onState, onDone }: BurnBarProps) {
  const [asking, setAsking] = useState(false)
  const [trouble, setTrouble] = useState<Trouble | null>(null)
  const burn = useAction(async () => {
    onBusy(true)
    setTrouble(null)
    try {
      const sorted = await sortForBurning(selected, items, pieces)
      if (sorted.burn.length === 0) return onDone(nothingBurned(sorted))
      const burned = await window.quenrix.wallet.burn(sorted.burn)
      onState(burned.state)
      onDone(burnedText(burned, sorted))
    } catch (failure) {
      setTrouble(troubleOf(failure))
    } finally {
      onBusy(false)
    }
  })
  return (
    <>
      <footer className={styles.bar}>
        <b role="status">{selected.size} selected</b>
        {trouble && <TroubleNotice trouble={trouble} />}
        <Button wide kind="danger" busy={burn.busy} disabled={selected.size === 0} onClick={() => setAsking(true)}>
          {burn.busy ? 'Burning…' : `Burn ${selected.size} permanently`}
        </Button>
      </footer>
      {asking && (
        <Ask
          picture={<ItemFan items={items.filter(({ key }) => selected.has(key))} />}
          question={`Burn ${selected.size} permanently?`}
          line="Your ownership of them is gone then, and cannot be undone."
          yes={`Burn ${selected.size}`}
          danger
          onYes={() => {
            setAsking(false)
            void burn.run()
          }}
          onClose={() => setAsking(false)}
        />
      )}
    </>
  )
}
