// Moskel: bets on questions, into a pot that only its arbiters can open.
import { useState } from 'react'
import { later } from '#common/clock.ts'
import { formatBsv, formatUsd, SATS_PER_BSV } from '#common/texts/money.ts'
import { amountIn, BSV } from '#common/texts/typed-amount.ts'
import { votingNumber } from '#people/numbers.ts'
import { alreadyPaid } from '#people/paying/pay-once.ts'
import { openOnChain } from '#people/sites/on-chain.ts'
import { useBsvPrice } from '#ui/coins/bsv-price.ts'
import { Button, Buttons, IconButton } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { Sheet } from '#ui/dialogs/dialog.tsx'
import { Empty } from '#ui/empty.tsx'
import { AppTop, Foot, Page } from '#ui/frame/app-frame.tsx'
import { Columns } from '#ui/frame/columns.tsx'
import { Told } from '#ui/frame/told.tsx'
import { Icon } from '#ui/icon.tsx'
import { startOf } from '#ui/lists/start-of.ts'
import { AmountField } from '#ui/money/amount-field.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { useSigner } from '#ui/people/use-people.ts'
import { ReadView } from '#ui/read-view.tsx'
import { useAction } from '#ui/use-action.ts'
import { useRead } from '#ui/use-read.ts'
import { useToldWork } from '#ui/use-work.ts'
import { Balance } from './balance.tsx'
import styles from './predictions.module.css'
import { type Outcome, outcomeOf, type Question, readQuestion, readQuestions, type Side } from './questions.ts'
import { askQuestion, LEAST_BET, placeBet, settleQuestion } from './wagers.ts'

/**
 * Milliseconds between a bet and the extra read that should show it, so that the user needn't wait
 * for the next regular read.
 */
const BET_SHOWN_MS = 3000
const ASKED_SHOWN_MS = 4000
/** How often to read again, because others ask and bet, too. */
const EVERY_MS = 30_000
/**
 * Limits only the rows that are drawn. The pot and the odds come ready from the reader and aren't
 * added up from these bets.
 */
const BETS_MAX = 50

/**
 * Takes seconds as well as milliseconds: anything below 1e12 counts as seconds. So 1,700,000,000
 * is multiplied to 1,700,000,000,000, while a time that is already that large stays as it is.
 */
const timeText = (time: number): string =>
  new Date(time < 1e12 ? time * 1000 : time).toLocaleString(undefined, { dateStyle: 'short', timeStyle: 'short' })

/**
 * An outcome goes before the open flag, so a question that has both is shown as settled.
 */
const statusOf = (question: Question): string => {
  const outcome = outcomeOf(question)
  if (outcome) return `settled ${outcome.toUpperCase()}`
  return question.open ? `closes ${timeText(question.closes)}` : 'closed, waiting to be settled'
}

/**
 * Holds which question is chosen and does the paying, the messages and the extra reads. The views
 * below only collect a choice, have it confirmed and call back.
 */
export default function Predictions() {
  // Both reads get this counter. Raising it is how a finished bet or a new question asks for fresh
  // data ahead of the regular interval.
  const [version, setVersion] = useState(0)
  // The txid of the chosen question, or null while none is chosen. It also decides what the second
  // read fetches and which column is in front.
  const [open, setOpen] = useState<string | null>(null)
  const [asking, setAsking] = useState(false)
  const { tell, news, ...work } = useToldWork()
  const signer = useSigner()
  const questions = useRead('questions', readQuestions, { version, every: EVERY_MS })
  const question = useRead(open, readQuestion, { version, every: EVERY_MS })
  const number = useRead(signer?.address ?? null, votingNumber).data?.number ?? null
  // The numbers up to 2 are the arbiters' seats, so a voting number of 2 gives seat 2, and 3 gives
  // null. Test it against null, not for truth, because the condition here would let a 0 through as
  // well.
  const seat = number !== null && number <= 2 ? number : null
  // Counts up from the version at the time the timer fires. With a number remembered from the
  // press, two overlapping waits would set the same version, and the second read would be lost.
  const readAgain = (ms: number) => later(ms, () => setVersion((now) => now + 1))

  // On a question's page, the first 16 characters of its txid go along as the path; from the list,
  // there is no path.
  const onChain = () => work.run(() => openOnChain('moskel', 'Moskel', open ? `/q/${open.slice(0, 16)}` : undefined))
  return (
    <>
      <AppTop
        title="Moskel"
        {...(open
          ? { onBack: () => setOpen(null), back: 'all questions' }
          : { mark: <img src="./brand/moskel-icon.png" alt="" width={24} height={24} /> })}
        tools={
          <IconButton label="Moskel read straight from the chain" onClick={onChain}>
            <Icon name="chain" size={20} />
          </IconButton>
        }
      />
      <Columns
        here={open ? 'middle' : 'side'}
        side={
          <>
            <Page label="Questions">
              <ReadView read={questions} shape="rows" loading="Reading the questions…" empty="No questions yet.">
                {(list) => (
                  <ul aria-label="Questions" className={styles.questions}>
                    {list.map((one) => (
                      <li key={one.txid}>
                        <QuestionCard question={one} isOpen={one.txid === open} onPress={() => setOpen(one.txid)} />
                      </li>
                    ))}
                  </ul>
                )}
              </ReadView>
            </Page>
            {seat !== null && (
              <Foot help={`You are arbiter #${seat}.`}>
                <Button wide kind="main" icon={<Icon name="add" size={18} />} onClick={() => setAsking(true)}>
                  Ask a question
                </Button>
              </Foot>
            )}
          </>
        }
        middle={
          open ? (
            <ReadView read={question} loading="Reading the question…" empty="There is no such question.">
              {(shown) => (
                <QuestionView
                  key={shown.txid}
                  question={shown}
                  seat={seat}
                  bet={async (side, sats) => {
                    // Takes away the message of an earlier bet, which would otherwise seem to
                    // belong to this one if it fails.
                    tell(null)
                    // Passes on the wording that is on screen, because a new bet is refused if
                    // that differs from the question on chain. A failure leaves the function here,
                    // so nothing below reports a success.
                    const { isFromBefore } = await placeBet(shown.txid, side, sats, shown.q)
                    const what = `${side.toUpperCase()}: ${formatBsv(sats)} BSV`
                    // A bet from an earlier press may be what was paid for. The text then says so,
                    // lest the user believe that there are two bets.
                    const text = isFromBefore
                      ? alreadyPaid(`Your bet on ${what}`)
                      : `Bet ${what}. It shows in a moment.`
                    tell({ tone: 'good', text })
                    readAgain(BET_SHOWN_MS)
                  }}
                  settle={async (outcome) => {
                    tell(null)
                    // One arbiter's word doesn't settle the question, so there is no quick extra
                    // read here. The regular one picks up the outcome once there is one.
                    await settleQuestion(shown, outcome)
                    tell({
                      tone: 'good',
                      text: `You said ${outcome.toUpperCase()}. It is settled once two arbiters say the same.`,
                    })
                  }}
                />
              )}
            </ReadView>
          ) : (
            <Empty title="Choose a question" text="Yes or no, into a pot that only its arbiters can open." />
          )
        }
      />
      <Told {...news} />
      {asking && (
        <AskSheet
          onClose={() => setAsking(false)}
          onAsked={() => {
            // Runs only after the question has been paid for. The sheet goes first, then the
            // message appears, and the list is read again four seconds later.
            setAsking(false)
            tell({ tone: 'good', text: 'Asked. It shows once indexed.' })
            readAgain(ASKED_SHOWN_MS)
          }}
        />
      )}
    </>
  )
}

/**
 * Rounded once, so that the card can show "No" as the rest of 100: 62.5 becomes 63% yes and 37%
 * no. Rounding both sides by themselves would give 63 and 38.
 */
const yesOf = ({ yesPct }: Question): number => Math.round(yesPct)

interface QuestionCardProps {
  question: Question
  isOpen: boolean
  /**
   * The card keeps no state of its own; the parent decides which question is open.
   */
  onPress: () => void
}

function QuestionCard({ question, isOpen, onPress }: QuestionCardProps) {
  const { q, total } = question
  const yes = yesOf(question)
  return (
    <button type="button" aria-current={isOpen || undefined} onClick={onPress}>
      <b>{startOf(q)}</b>
      <Balance small yes={yes} />
      <small>
        <span>
          <i>Yes {yes}%</i> · <i>No {100 - yes}%</i>
        </span>{' '}
        {formatBsv(total)} BSV · {statusOf(question)}
      </small>
    </button>
  )
}

interface QuestionViewProps {
  question: Question
  seat: number | null
  /**
   * Must reject if the bet fails: the dialog closes as soon as this promise resolves.
   */
  bet: (side: Side, sats: number) => Promise<void>
  settle: (outcome: Outcome) => Promise<void>
}

/**
 * Shows one question, with betting while it is open and settling once it is closed. A button only
 * opens a dialog; the callback runs after the user confirms there. The parent gives each txid its
 * own key, so a half-made choice or a typed amount never moves over to another question.
 */
function QuestionView({ question, seat, bet, settle }: QuestionViewProps) {
  // Kept as typed, in BSV, so that an unfinished number can stand in the field. The 0.001 at the
  // start is 100,000 sats, well above the least bet.
  const [amount, setAmount] = useState('0.001')
  // A side here means that the dialog for betting is open, and null that it is closed. The outcome
  // below works the same way for settling.
  const [side, setSide] = useState<Side | null>(null)
  const [outcome, setOutcome] = useState<Outcome | null>(null)
  const price = useBsvPrice()
  // This one number feeds the limit, the dollars and the bet itself, so what the dialog names is
  // what is paid.
  const sats = Number(amountIn(amount, BSV))
  // Null without a price or an amount, and the dialog then leaves the dollars out. With 100,000
  // sats and a price of $50, it is 0.001 × 50, so $0.05.
  const dollars = price && sats > 0 ? formatUsd((sats / SATS_PER_BSV) * price.usd) : null
  /** Does what the user has confirmed, and then closes the dialog. After a failure, the dialog stays open. */
  const work = useAction(async (task: () => Promise<void>) => {
    // The order matters: if the task throws, the closing below is skipped, and the dialog remains
    // to show the error. Although close is declared further down, it exists by the time a press
    // runs this.
    await task()
    close()
  })
  // Serves both dialogs, after a success as well as when the user leaves. The error is cleared
  // too, because both share it, and the next dialog would open with the old one.
  const close = () => {
    setSide(null)
    setOutcome(null)
    work.clearError()
  }
  const { q, about, total, open, bets } = question
  // Checked besides the open flag, because the reader may name an outcome while that flag is still
  // set. Neither betting nor settling is offered then.
  const done = outcomeOf(question)
  return (
    <Page label="Question">
      <h2 className={styles.question}>{q}</h2>
      {about && <p className={styles.quiet}>{about}</p>}
      <Balance yes={yesOf(question)} />
      <p className={styles.pot}>
        <b>{formatBsv(total)} BSV</b> in the pot · {statusOf(question)}
      </p>
      {open && !done && (
        <>
          <AmountField
            label="How much (BSV)"
            unit={BSV}
            value={amount}
            means={() => dollars}
            error={sats > 0 && sats < LEAST_BET ? 'A bet is at least 1,000 sats.' : null}
            onChange={setAmount}
          />
          <Buttons>
            <Button wide className={styles.yes} disabled={sats < LEAST_BET} onClick={() => setSide('yes')}>
              Yes
            </Button>
            <Button wide className={styles.no} disabled={sats < LEAST_BET} onClick={() => setSide('no')}>
              No
            </Button>
          </Buttons>
        </>
      )}
      {seat !== null && !open && !question.resolution?.outcome && !done && (
        <section>
          <h3>You are arbiter #{seat}</h3>
          <p className={styles.quiet}>Two arbiters agreeing settles it.</p>
          <Buttons>
            {(['yes', 'no', 'void'] as const).map((one) => (
              <Button key={one} onClick={() => setOutcome(one)}>
                {one === 'void' ? 'Void' : `Settle ${one.toUpperCase()}`}
              </Button>
            ))}
          </Buttons>
        </section>
      )}
      <section>
        <h3>Bets</h3>
        {bets.length === 0 && <p className={styles.quiet}>No bets yet.</p>}
        <ul className={styles.bets}>
          {bets.slice(0, BETS_MAX).map((one, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two bets may be alike.
            <li key={at}>
              <b className={styles[one.side]}>{one.side.toUpperCase()}</b>
              {formatBsv(one.sats)} BSV
              <small>{timeText(one.ts)}</small>
            </li>
          ))}
        </ul>
      </section>
      {side && (
        <Ask
          question={`Bet ${formatBsv(sats)} BSV on ${side.toUpperCase()}?`}
          line={q}
          facts={{
            'You pay': `${formatBsv(sats)} BSV${dollars ? ` (${dollars})` : ''}`,
            'If you are wrong': 'it is gone',
          }}
          yes={work.busy ? 'Betting…' : `Bet ${side.toUpperCase()}`}
          busy={work.busy}
          error={work.error}
          onYes={() => work.run(() => bet(side, sats))}
          onClose={close}
        />
      )}
      {outcome && (
        <Ask
          danger
          question={`Settle this ${outcome.toUpperCase()}?`}
          line="Once two arbiters agree, the pot opens. What you say on chain cannot be taken back."
          yes={`Settle ${outcome.toUpperCase()}`}
          busy={work.busy}
          error={work.error}
          onYes={() => work.run(() => settle(outcome))}
          onClose={close}
        />
      )}
    </Page>
  )
}

interface AskSheetProps {
  onAsked: () => void
  onClose: () => void
}

/**
 * Collects a question and its closing time. The checks are left to askQuestion, whose refusal
 * appears as the error line while the typed text stays.
 */
function AskSheet({ onAsked, onClose }: AskSheetProps) {
  const [typed, setTyped] = useState('')
  // The field's own text, such as "2030-05-01T18:00". It has no time zone, so it is read as the
  // user's local time.
  const [closes, setCloses] = useState('')
  const ask = useAction(async () => {
    // Turns milliseconds into whole seconds, the unit that askQuestion compares with the clock. An
    // empty field becomes 0, which lies in the past and is therefore refused.
    await askQuestion(typed, closes ? Math.floor(new Date(closes).getTime() / 1000) : 0)
    // Reached only if asking succeeded, so a failure leaves the sheet open.
    onAsked()
  })
  return (
    <Sheet
      title="Ask a question"
      onClose={onClose}
      busy={ask.busy}
      actions={
        <Button wide kind="main" busy={ask.busy} onClick={ask.run}>
          Ask
        </Button>
      }
    >
      <Field focused label="The question (yes or no)" maxLength={280} value={typed} onChange={setTyped} />
      <Field label="Closes" type="datetime-local" value={closes} onChange={setCloses} />
      <ErrorLine text={ask.error} />
    </Sheet>
  )
}
