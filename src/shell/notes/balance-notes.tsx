/*
 * Stacks the notes that belong under the balance, from warnings about the balance as a whole to
 * news about single payments. The payment notes get the wallet and decide for themselves whether
 * to appear; the others are switched here. `BalanceMore` waits until there has been a refresh or a
 * refresh warning, so a wallet that has not been read yet shows no breakdown. Its "Read again"
 * button ends in the shell's `refresh`.
 */
import { formatBsv } from '#common/texts/money.ts'
import { Notice } from '#ui/notice.tsx'
import { SwapNotes } from '#wallet-screens/coins/swap/swap-notes.tsx'
import type { Shell } from '../phone/shell.ts'
import { BalanceMore } from './balance-more.tsx'
import { useOffline } from './offline.ts'
import { BehindLockNote, CutShortNote, UnsentNote, UnsureNote } from './unsent-note.tsx'

/** The notes below the balance. */
export default function BalanceNotes({ shell }: { shell: Shell }) {
  const { wallet, shown, busy, refresh, house } = shell
  // Being offline suppresses the note about an outdated balance, as the shell already reports it.
  // That note also needs an earlier refresh, because without one there is no old balance to speak
  // of.
  const isOffline = useOffline(wallet.refreshWarning)
  return (
    <>
      {house.low && <Notice tone="warn">{house.low}</Notice>}
      {wallet.lastRefresh > 0 && wallet.refreshWarning && !isOffline && (
        <Notice sign="off">The chain could not be read just now, so this balance may be out of date.</Notice>
      )}
      {/* Thieves let people watch a rich address, call it their account, and ask for a fee to pay it out. */}
      {shown.watched > 0 && (
        <Notice sign="eye">
          {formatBsv(shown.watched)} BSV of this is only watched. Nobody can spend it without its keys.
        </Notice>
      )}
      <UnsentNote wallet={wallet} />
      <CutShortNote wallet={wallet} />
      <UnsureNote wallet={wallet} />
      <BehindLockNote wallet={wallet} />
      <SwapNotes />
      {(wallet.lastRefresh > 0 || wallet.refreshWarning) && (
        <BalanceMore wallet={wallet} shown={shown} busy={busy} onRefresh={() => void refresh()} />
      )}
    </>
  )
}
