import { type MouseEvent, useState } from 'react'
import { messageOf, plainErrorText } from '#common/errors.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { alreadyPaid } from '#people/paying/pay-once.ts'
import { TIP_AMOUNTS, tipPerson, tipPost } from '#people/paying/tips.ts'
import { useWorthText } from '../money/price.tsx'
import { useAction } from '../use-action.ts'
import { type News, useTell } from '../use-work.ts'
import styles from './tip-button.module.css'

interface TipButtonProps {
  /** The txid of a post, whose author is tipped. */
  post?: string
  /** If there is no post: the address, handle or number of the person to tip. */
  to?: string
  /** Whether the post is anonymous. Then nobody can be tipped, and no button is shown. */
  anon?: boolean
  /** The name of the app in which the user tips. It is written into the tip. */
  app?: string
  label?: string
}

/**
 * Shortens an amount: 5,000 sats → "5k". From 100,000 sats on, "m" stands for thousandths of a BSV: 100,000 sats →
 * "1m".
 */
const amountText = (sats: number): string => (sats < 100_000 ? `${sats / 1_000}k` : `${sats / 100_000}m`)

/** A link that shows four amounts. Pressing an amount pays it as a tip. */
export function TipButton({ post, to, anon, app, label }: TipButtonProps) {
  const [open, setOpen] = useState(false)
  const [note, setNote] = useState<News | null>(null)
  const tell = useTell(setNote)
  const tip = useAction(async (sats: number) => {
    setNote(null)
    try {
      const { txid, paid, isFromBefore } = await (post ? tipPost(post, sats, app) : tipPerson(to ?? '', sats, app))
      const said = `${post ? 'tipped' : 'sent'} ${groupDigits(paid)} sats · ${txid.slice(0, 8)}…`
      tell({ tone: 'good', text: isFromBefore ? alreadyPaid(`Your ${groupDigits(paid)} sats`) : said })
      setOpen(false)
    } catch (error) {
      tell({ tone: 'bad', text: plainErrorText(messageOf(error)) })
    }
  })
  if (anon || !(post || to)) return null

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps taps from the post beneath.
    // biome-ignore lint/a11y/useKeyWithClickEvents: the buttons inside take the keys.
    <span className={styles.tip} onClick={keep}>
      <button type="button" className={styles.link} aria-expanded={open} onClick={() => setOpen(!open)}>
        {label || (post ? 'tip' : 'support')}
      </button>
      {open && (
        <span className={styles.row}>
          <Amounts busy={tip.busy} onPick={tip.run} />
          <span className={styles.hint}>sats · the author gets most, the network a little</span>
        </span>
      )}
      <span role="status">
        {note && (
          <button type="button" className={styles.note} onClick={() => setNote(null)}>
            {note.text}
          </button>
        )}
      </span>
    </span>
  )
}

function Amounts({ busy, onPick }: { busy: boolean; onPick: (sats: number) => void }) {
  const worthOf = useWorthText()
  return TIP_AMOUNTS.map((sats) => {
    const worth = worthOf(sats)
    return (
      <button
        key={sats}
        type="button"
        aria-label={`${groupDigits(sats)} sats${worth ? ` (${worth})` : ''}`}
        className={styles.amount}
        disabled={busy}
        onClick={() => onPick(sats)}
      >
        {amountText(sats)}
        {/* What the amount is worth, or all its digits, so that nobody takes "1m" for a million. */}
        <small>{worth || groupDigits(sats)}</small>
      </button>
    )
  })
}

const keep = (event: MouseEvent) => event.stopPropagation()
