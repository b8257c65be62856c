import type { Shell } from '../phone/shell.ts'
import { BalanceMore } from './balance-more.tsx'
import { HouseLowNote } from './house-low-note.tsx'
import { CutShortNote, UnsentNote } from './unsent-note.tsx'

/** What stands under the balance. */
export default function BalanceNotes({ shell }: { shell: Shell }) {
  const { wallet, shown, busy, refresh } = shell
  return (
    <>
      <HouseLowNote wallet={wallet} />
      <UnsentNote wallet={wallet} />
      <CutShortNote wallet={wallet} />
      {(wallet.lastRefresh > 0 || wallet.refreshWarning) && (
        <BalanceMore wallet={wallet} shown={shown} busy={busy} onRefresh={() => void refresh()} />
      )}
    </>
  )
}
