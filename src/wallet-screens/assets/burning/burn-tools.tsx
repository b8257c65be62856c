import { useState } from 'react'
import type { Piece, WalletState } from '#common/types/wallet.ts'
import { Button } from '#ui/controls/button.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { Notice } from '#ui/notice.tsx'
import { useAction } from '#ui/use-action.ts'
import { type Trouble, troubleOf } from '../../send/trouble/trouble.ts'
import { TroubleNotice } from '../../send/trouble/trouble-notice.tsx'
import type { AssetItem } from '../items/item.ts'
import { ItemFan } from '../shown/item-art.tsx'
import styles from '../shown/tools.module.css'
import { burnedText, keptText, nothingBurned, type Sorted, sortForBurning, worthKeeping } from './burnable.ts'

const WARNING =
  'Each one sits on a single satoshi, and burning returns those satoshis as ordinary money. The inscriptions stay on chain forever, but your ownership of them is gone and cannot be undone. Sigil assets cannot be burned: they need their issuer. Numbers, names, land and what you bought are left out.'

interface BurnWarningProps {
  shown: readonly AssetItem[]
  onSelect: (selected: ReadonlySet<string>) => void
}

/** Warns the user what burning does. The button selects all shown pieces without a known reason to keep them. */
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
  /** All ordinals of the shown wallets, even those that a filter hides. */
  items: readonly AssetItem[]
  pieces: readonly Piece[]
  selected: ReadonlySet<string>
  onBusy: (busy: boolean) => void
  onState: (state: WalletState) => void
  /** Called with a sentence for the user about what was burned, or why nothing was. */
  onDone: (said: string | null) => void
}

/**
 * Burns the selected pieces, except those that must be kept, after asking the user. The satoshis become ordinary money.
 */
export function BurnBar({ items, pieces, selected, onBusy, onState, onDone }: BurnBarProps) {
  /** Which of the selected pieces will burn. Set while the user is asked to confirm, and while the pieces burn. */
  const [asked, setAsked] = useState<Sorted | null>(null)
  const [trouble, setTrouble] = useState<Trouble | null>(null)
  const work = useAction(async (step: () => Promise<void>) => {
    onBusy(true)
    setTrouble(null)
    try {
      await step()
    } catch (failure) {
      setTrouble(troubleOf(failure))
    } finally {
      onBusy(false)
    }
  })
  const ask = async () => {
    const sorted = await sortForBurning(selected, items, pieces)
    if (sorted.burn.length === 0) onDone(nothingBurned(sorted))
    else setAsked(sorted)
  }
  const burn = async (sorted: Sorted) => {
    try {
      const burned = await window.quenrix.wallet.burn(sorted.burn)
      onState(burned.state)
      onDone(burnedText(burned, sorted))
    } finally {
      setAsked(null)
    }
  }
  return (
    <>
      <footer className={styles.bar}>
        <b role="status">{selected.size} selected</b>
        {trouble && <TroubleNotice trouble={trouble} />}
        <Button wide kind="danger" busy={work.busy} disabled={selected.size === 0} onClick={() => work.run(ask)}>
          {work.busy ? (asked ? 'Burning…' : 'Looking at them…') : `Burn ${selected.size} permanently`}
        </Button>
      </footer>
      {asked && !work.busy && (
        <Ask
          picture={<ItemFan items={items.filter(({ key }) => asked.burn.includes(key))} />}
          question={`Burn ${asked.burn.length} permanently?`}
          line={`You will no longer own them, and this cannot be undone.${keptText(asked)}`}
          yes={`Burn ${asked.burn.length}`}
          danger
          onYes={() => void work.run(() => burn(asked))}
          onClose={() => setAsked(null)}
        />
      )}
    </>
  )
}
