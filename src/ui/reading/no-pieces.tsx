// What somebody hears who sees no collectibles, or not all: what was not read is not nothing.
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

/** How far the wallet knows its collectibles. */
export function piecesRead(wallet: PiecesRead): 'reading' | 'failed' | 'all' {
  const { collectiblesReading, collectiblesUnread, lastRefresh, refreshWarning } = wallet
  if (collectiblesReading || (lastRefresh === 0 && !refreshWarning)) return 'reading'
  return collectiblesUnread || lastRefresh === 0 ? 'failed' : 'all'
}

/** Where there are none: that they are being read, that they could not be, or else what the rest of the props say. */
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

/** Above those that are there. Without a network the shell says so. */
export function SomePiecesUnread({ wallet }: { wallet: PiecesRead }) {
  const online = useOnline()
  if (!online || !wallet.collectiblesUnread) return null
  return (
    <Notice title="Not everything could be read just now.">
      What is missing is safe, and shows up once it can be read.
    </Notice>
  )
}
