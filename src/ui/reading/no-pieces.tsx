// Says why a list shows no collectibles, or not all of them. Those that could not be read must not seem to be gone.
import type { WalletState } from '#common/types/wallet.ts'
import { Empty, type EmptyProps, NothingYet } from '../empty.tsx'
import { Notice } from '../notice.tsx'
import { useOnline } from '../page/use-online.ts'
import { Spinner } from '../spinner.tsx'
import { useReadingStatus } from './reading-banner.tsx'
import { isActive } from './reading-texts.ts'

export type PiecesRead = Pick<
  WalletState,
  'collectiblesReading' | 'collectiblesUnread' | 'lastRefresh' | 'refreshWarning'
>

/** Whether the wallet is still reading its collectibles, could not read all of them, or has read them all. */
export function piecesRead(wallet: PiecesRead): 'reading' | 'failed' | 'all' {
  const { collectiblesReading, collectiblesUnread, lastRefresh, refreshWarning } = wallet
  if (collectiblesReading || (lastRefresh === 0 && !refreshWarning)) return 'reading'
  return collectiblesUnread || lastRefresh === 0 ? 'failed' : 'all'
}

/**
 * For an empty list of collectibles: says that they are being read, or could not be read. Shows `NothingYet` with the
 * other props if there really are none, or if there is no network.
 */
export function NoPieces({ wallet, ...nothing }: EmptyProps & { wallet: PiecesRead }) {
  const online = useOnline()
  const job = useReadingStatus()
  const read = piecesRead(wallet)
  if (online && (read === 'reading' || (job && isActive(job)))) return <Spinner label="Reading your wallets…" />
  if (online && read === 'failed')
    return (
      <Empty
        failed
        title="Not read yet"
        text="Your collectibles could not be read just now. They are safe, and show up once they can be read."
      />
    )
  return <NothingYet {...nothing} />
}

/**
 * Says above a list of collectibles that some could not be read. Without a network, it shows nothing, because the
 * wallet's own screens then already say that it is offline.
 */
export function SomePiecesUnread({ wallet }: { wallet: PiecesRead }) {
  const online = useOnline()
  if (!online || !wallet.collectiblesUnread) return null
  return (
    <Notice title="Not everything could be read just now.">
      What is missing is safe, and shows up once it can be read.
    </Notice>
  )
}
