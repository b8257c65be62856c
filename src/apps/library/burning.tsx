import { Failure } from '#common/errors.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { Button } from '#ui/controls/button.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { Notice } from '#ui/notice.tsx'
import type { LibraryItem } from './data/items.ts'
import type { Doing } from './data/news.ts'
import styles from './library.module.css'

interface ProblemNoticeProps {
  count: number
  /** Whether the list shows only the pieces with this problem. */
  isOn: boolean
  busy: boolean
  onShow: () => void
  onBurn: () => void
}

/** Warns of pieces that are not what they claim to be. */
export const ProblemNotice = ({ count, isOn, busy, onShow, onBurn }: ProblemNoticeProps) => (
  <Notice tone="warn" sign="burn">
    {count === 1 ? '1 piece is' : `${groupDigits(count)} pieces are`} not the real thing: duplicate deed cards or name
    cards, or claims the index never filed. The real ones are never offered.
    <span className={styles.ways}>
      <Button kind="quiet" onClick={onShow}>
        {isOn ? 'show everything' : 'show them'}
      </Button>
      <Button kind="quiet" disabled={busy} onClick={onBurn}>
        Burn all {groupDigits(count)}…
      </Button>
    </span>
  </Notice>
)

interface BurnAskProps {
  pieces: readonly LibraryItem[]
  /** Asks the index again which of these pieces are not real, because a burned piece is gone for good. */
  stillNotReal: (pieces: readonly LibraryItem[]) => Promise<readonly LibraryItem[]>
  work: Doing
  onState: (state: WalletState) => void
  onDone: () => void
  onClose: () => void
}

export function BurnAsk({ pieces, stillNotReal, work, onState, onDone, onClose }: BurnAskProps) {
  const [first] = pieces
  const isOne = pieces.length === 1
  const burn = () =>
    work.run('burn', async () => {
      try {
        const wanted = await stillNotReal(pieces)
        if (wanted.length === 0)
          throw new Failure(
            'refused',
            `The index no longer calls ${isOne ? 'it' : 'them'} fake, so nothing was burned.`,
          )
        const outpoints = wanted.map(({ key }) => key.replace('_', '.'))
        const { burned, gained, refused, txid, state } = await window.quenrix.wallet.burn(outpoints, {
          evenBought: true,
        })
        onState(state)
        const kept = pieces.length - wanted.length + refused.length
        const rest = kept > 0 ? `; ${groupDigits(kept)} kept` : ''
        const text = `Burned ${groupDigits(burned)}; ${groupDigits(gained)} sats came back${rest}.`
        work.tell({ tone: 'good', text, txid })
        onDone()
      } finally {
        onClose()
      }
    })
  return (
    <Ask
      danger
      question={isOne ? `Burn ${first?.name}?` : `Burn these ${groupDigits(pieces.length)} pieces?`}
      line={`${isOne ? 'It is destroyed for good, and its satoshi comes back to you.' : 'They are destroyed for good, and their satoshis come back to you.'} Only pieces the index says are not the real thing are offered.`}
      yes={work.doing === 'burn' ? 'Burning…' : isOne ? 'Yes, burn it' : 'Yes, burn them'}
      busy={work.doing !== null}
      onYes={burn}
      onClose={onClose}
    />
  )
}
