// One question and its answer.
import { memo, useRef } from 'react'
import { groupDigits } from '#common/texts/numbers.ts'
import { Button } from '#ui/controls/button.tsx'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { Icon } from '#ui/icon.tsx'
import { Notice } from '#ui/notice.tsx'
import { useSteady } from '#ui/use-steady.ts'
import { AnswerView } from '../answer/answer-view.tsx'
import { type Fence, stripToolBlocks } from '../core/chunks.ts'
import { parseToolCall, type Turn } from '../core/conversation.ts'
import { type DetailSwap, partedByStandIns, restoreAnswer } from '../core/details/stand-ins.ts'
import { detectDrawing } from '../core/drawings.ts'
import { DrawingCard } from '../drawing/drawing-card.tsx'
import { Pages } from './pages.tsx'
import styles from './talk.module.css'
import { ToolChip } from './tool-chip.tsx'

interface TurnViewProps {
  id: string
  convo: string
  turn: Turn
  swaps: readonly DetailSwap[]
  /**
   * True only for the last turn, while its conversation is being answered.
   */
  streaming: boolean
  /** How many drawings the conversation has before this turn. */
  drawnBefore: number
  /** The same number, including the drawings of this turn. */
  drawn: number
  /** The number of the drawing that is open; null if it doesn't belong to this turn. */
  looked: number | null
  /**
   * `Said` holds one key for the whole log, so showing what was sent in one turn closes it in
   * another.
   */
  showsSent: boolean
  onSent: (id: string) => void
  /** Asks the question again. Null hides the button for this. */
  onAgain: (() => void) | null
  /**
   * True while any conversation is being answered, not just this one.
   */
  isBusy: boolean
  /**
   * May be 0, so it must be tested against null and not for truth.
   */
  founder: number | null
}

/**
 * `memo` spares the finished turns a render for each word that arrives in the last one. It
 * compares props by identity, so the callbacks must stay the same between renders: `Said` passes a
 * state setter and a callback from `useSteady`.
 */
export const TurnView = memo((props: TurnViewProps) => {
  const { turn, swaps, streaming, drawnBefore, drawn, looked, convo } = props
  const pages = useRef<HTMLUListElement>(null)
  // Pages are cited from 1, children are counted from 0: page 3 scrolls to `children[2]`. A number
  // without a page finds no child and does nothing.
  const { cite } = useSteady({
    cite: (page: number) =>
      pages.current?.children[page - 1]?.scrollIntoView({ behavior: 'smooth', block: 'nearest', inline: 'nearest' }),
  })
  // Chooses what to show for a fenced block of the answer: a tool chip, a drawing card or, for
  // other blocks, null. `drawnHere` is added to `drawnBefore` to number a drawing within the whole
  // conversation.
  const block = ({ language, body, closed }: Fence, drawnHere: number) => {
    if (language.toLowerCase() === 'use') {
      const call = parseToolCall(body)
      return call && <ToolChip call={call} turn={turn} swaps={swaps} streaming={streaming} />
    }
    const drawing = detectDrawing(language, body)
    if (!drawing) return null
    // With 2 drawings before this turn and 3 after it, the first one here gets 2 and can be
    // opened. A second one that isn't counted yet would get 3, which is not below 3, so it gets
    // null, as does a block that is still open. The card then says that it is being made.
    const at = closed && drawnBefore + drawnHere < drawn ? drawnBefore + drawnHere : null
    // Without the null check, an unfinished drawing would count as open whenever `looked` is null
    // too.
    return <DrawingCard drawing={drawing} at={at} convo={convo} isLooked={at !== null && at === looked} />
  }
  return (
    <article className={styles.turn}>
      <Asked {...props} />
      {turn.a ? (
        <AnswerView
          text={turn.a}
          swaps={swaps}
          streaming={streaming}
          pages={turn.pages.length}
          onCite={cite}
          block={block}
        />
      ) : (
        streaming && <p className={styles.thinking}>Thinking…</p>
      )}
      {turn.err && <Notice tone="warn">{turn.err}</Notice>}
      {turn.stopped && <p className={styles.thinking}>Stopped.</p>}
      {turn.pages.length > 0 && <Pages ref={pages} pages={turn.pages} />}
      {!streaming && <After {...props} />}
    </article>
  )
})

/** The question. If details were hidden, a button below it shows what was sent. */
const Asked = ({ id, turn: { q, sent, hidden }, swaps, showsSent, onSent }: TurnViewProps) => (
  <>
    <p className={styles.asked}>{q}</p>
    {hidden !== undefined && (
      <button
        type="button"
        className={styles.hidden}
        title="Swapped for stand-ins before it left: see what was sent"
        aria-expanded={showsSent}
        onClick={() => onSent(showsSent ? '' : id)}
      >
        <Icon name="shades" size={16} />
        {hidden} hidden
      </button>
    )}
    {showsSent && sent !== undefined && (
      <div className={styles.sent}>
        <small>What was sent:</small>
        <p>
          {partedByStandIns(sent, swaps).map((part, at) => {
            // The place is part of the key because the same words may occur twice.
            const key = `${at} ${part}`
            return at % 2 === 1 ? <b key={key}>{part}</b> : part
          })}
        </p>
      </div>
    )}
  </>
)

/**
 * Joins the price of this answer and the sum paid so far. A cost of 12 with 340 paid gives "12
 * sats · 340 sats paid for answers so far" for a user who isn't a founder. For a founder, the
 * first part names their number instead of the price.
 */
function priceText({ cost, paid }: Turn, founder: number | null): string {
  // An unknown cost shows nothing, not even the sum paid. It differs from a cost of 0, which reads
  // "free".
  if (cost === undefined) return ''
  const price = cost > 0 ? `${groupDigits(cost)} sats` : 'free'
  return [
    founder === null ? price : `free for #${founder}`,
    paid && `${groupDigits(paid)} sats paid for answers so far`,
  ]
    .filter(Boolean)
    .join(' · ')
}

/**
 * What follows a finished answer. The copied text gets the user's real details back first and then
 * loses its tool blocks. An answer that failed before its first word has nothing to copy but can
 * still be asked again.
 */
const After = ({ turn, swaps, onAgain, isBusy, founder }: TurnViewProps) => (
  <div className={styles.after}>
    {turn.a && (
      <CopyButton
        kind="quiet"
        icon={<Icon name="copy" size={16} />}
        text={stripToolBlocks(restoreAnswer(turn.a, swaps))}
      />
    )}
    {onAgain && (
      <Button
        kind="quiet"
        className={turn.err ? styles.wayOn : undefined}
        icon={<Icon name="resync" size={16} />}
        disabled={isBusy}
        onClick={onAgain}
      >
        Ask again
      </Button>
    )}
    <span>{priceText(turn, founder)}</span>
  </div>
)
