/*
 * Takes the details of a new coin, works out its ladder while the user types, and launches it
 * after a confirmation. A launch has two halves: `start` reads the pot and prepares the picture,
 * then `launch` hands exactly what the user confirmed to the wallet. The typed text lives in a
 * draft and the busy flag in the parent, since the form may be closed while a launch runs. The
 * outcome therefore goes to the status line if the form is still shown, and to `tell` otherwise.
 */
import { useEffect, useRef, useState } from 'react'
import { messageOf, plainErrorText } from '#common/errors.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { formatTokenAmount } from '#common/texts/token-amount.ts'
import { amountIn, tokens } from '#common/texts/typed-amount.ts'
import { sharedPicture } from '#people/pictures/shrink.ts'
import { Button } from '#ui/controls/button.tsx'
import { useDraft, writingAt } from '#ui/controls/draft.ts'
import { Field, FileField, TextBox } from '#ui/controls/field.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { Card } from '#ui/lists/card.tsx'
import { AmountField } from '#ui/money/amount-field.tsx'
import { useAction } from '#ui/use-action.ts'
import { useIsShown } from '#ui/use-is-shown.ts'
import type { News } from '#ui/use-work.ts'
import { useAsked } from '../use-asked.ts'
import { useLater } from '../use-later.ts'
import styles from './launch.module.css'
import { launchCoin, type NewCoin, type Pot, readPot } from './launch.ts'
import { ladderAmount, ladderForGoal, ladderGoal, launchCost, launchMoneyText, launchPriceText } from './plan.ts'

/**
 * How long the success message stays before `onLaunched` is called.
 */
const SHOWN_MS = 2_500

/**
 * The form's first contents, put back after a successful launch. The numbers are strings because
 * they are edited as text.
 */
const NO_COIN = { name: '', ticker: '', about: '', supply: '1000000000', steps: '20' }

interface LaunchFormProps {
  rate: number
  /** Whether a launch is running, even if the form that started it is gone. */
  busy: boolean
  onBusy: (busy: boolean) => void
  /**
   * Not called if the launch failed or the form was gone when it ended.
   */
  onLaunched: () => void
  /** Shows how a launch ended if the form was closed in the meantime. */
  tell: (news: News) => void
}

/**
 * The form for launching a coin. Four fifths of the supply are sold on a ladder: in steps, each at a higher price than
 * the one before.
 */
export function LaunchForm({ rate, busy, onBusy, onLaunched, tell }: LaunchFormProps) {
  const draft = writingAt('sundrel launch', NO_COIN)
  const fields = useDraft(draft)
  // Unlike the text, the picture is not part of the draft, so it has to be chosen again once the
  // form has been closed.
  const [picture, setPicture] = useState<File | null>(null)
  const [status, setStatus] = useState('')
  // What the user is being asked to confirm. It is a copy, so the launch uses these values and not
  // whatever the fields hold later.
  const [asked, setAsked] = useAsked<{ coin: NewCoin; pot: Pot }>()
  const line = useRef<HTMLParagraphElement>(null)
  const isShown = useIsShown()
  const runLater = useLater()
  // Scroll to the status line, because a phone's screen may end above it.
  useEffect(() => {
    if (status) void line.current?.scrollIntoView({ block: 'nearest' })
  }, [status])
  const change = (name: keyof typeof fields, text: string) => draft.change({ [name]: text })

  const ticker = fields.ticker.trim()
  const coins = tokens(ticker || 'coins', 0)
  // `ladderAmount` turns this into a BigInt, which throws on text that is not a whole number, so
  // the raw field is not passed on.
  const supply = String(amountIn(fields.supply, coins))
  const goal = ladderGoal(rate)
  // "20.7" counts as 20 steps. An empty field becomes 0 and letters become NaN; `ladderForGoal`
  // returns null for both.
  const ladder = ladderForGoal(ladderAmount(supply), Math.floor(Number(fields.steps)), goal)
  // Stays null until there is a name, a ticker of 1 to 10 capitals or digits, a picture and a
  // possible ladder. The button is disabled until then.
  const coin =
    fields.name.trim() && /^[A-Z0-9]{1,10}$/.test(ticker) && picture && ladder
      ? { name: fields.name, ticker, about: fields.about, picture, supply, ladder }
      : null

  const start = useAction(async () => {
    if (!coin) return
    setStatus('Reading the pot…')
    try {
      // Throws if the pot is not ready or not locked by the expected keys, so the user is not
      // asked about a launch that cannot go ahead.
      const pot = await readPot()
      const picture = await sharedPicture(coin.picture)
      setStatus('')
      // The prepared picture replaces the chosen file, so the cost in the question is worked out
      // from the bytes that are launched.
      setAsked({ coin: { ...coin, picture }, pot })
    } catch (error) {
      setStatus(plainErrorText(messageOf(error)))
    }
  })

  const launch = async () => {
    if (!asked) return
    // Closes the question. `asked` keeps its value within this call, so it can still be used
    // below.
    setAsked(null)
    onBusy(true)
    setStatus('Launching… Your wallet makes the coin, then its ladder. This takes a little while.')
    // Success and failure both become news, so a failed launch cannot skip `onBusy(false)` and
    // leave the button disabled.
    const ended = await launchCoin(asked.coin, asked.pot).then(
      (text): News => ({ text, tone: 'good' }),
      (error): News => ({ text: messageOf(error), tone: 'bad' }),
    )
    onBusy(false)
    // After a failure the text stays, ready for another try.
    if (ended.tone === 'good') draft.change(NO_COIN)
    // Must come after `onBusy(false)`: the parent outlives the form and would otherwise go on
    // showing a running launch.
    if (!isShown()) return tell(ended)
    setStatus(ended.tone === 'bad' ? plainErrorText(ended.text) : ended.text)
    if (ended.tone === 'good') runLater(SHOWN_MS, onLaunched)
  }

  // The props that the text fields share. The ticker field sets its own `onChange` after spreading
  // these, so that its version wins: "vy-k" becomes "VYK".
  const input = (name: 'name' | 'ticker' | 'supply' | 'steps') => ({
    value: fields[name],
    autoComplete: 'off',
    onChange: (text: string) => change(name, text),
  })
  // The button also heeds `busy` from the parent, which still blocks a second launch when the form
  // was closed and opened again.
  return (
    <Card className={styles.form}>
      <h2>Launch a coin</h2>
      <div className={styles.pair}>
        <Field label="Name" maxLength={64} placeholder="Vyk Coin" {...input('name')} />
        <Field
          label="Ticker"
          maxLength={10}
          placeholder="VYK"
          {...input('ticker')}
          onChange={(value) => change('ticker', value.toUpperCase().replace(/[^A-Z0-9]/g, ''))}
        />
      </div>
      <FileField label="Picture" accept="image/*" onFile={setPicture} />
      <TextBox
        label="About (optional)"
        rows={2}
        maxLength={280}
        value={fields.about}
        onChange={(value) => change('about', value)}
      />
      <div className={styles.pair}>
        {/* The line below the field names the unit: beside the number, a phone would cut off its last digit. */}
        <AmountField label="Supply" unit={coins} after="" {...input('supply')} />
        <Field label="Steps" inputMode="numeric" {...input('steps')} />
      </div>
      <p>
        Every coin's ladder adds up to the same, {launchMoneyText(goal, rate)}, so no coin graduates on pocket change.
        The steps rise ten times from the first to the last.
      </p>
      <p>
        {ladder
          ? `${ladder.plan.length} steps of ${formatTokenAmount(ladder.plan[0]?.amt ?? 0)} ${ticker || 'coins'} each, four fifths of the supply, from ${launchMoneyText(ladder.firstSats, rate)} to ${launchMoneyText(ladder.lastSats, rate)} a step. The last fifth is held in the pot. All sold, the pot (${launchMoneyText(ladder.total, rate)}, less 1% each to #1 and #2) and that fifth become the coin's pool, so it keeps trading; none of the pot goes to you.`
          : 'The last step must cost more than the first, with 2 to 100 steps and at least one coin a step.'}
      </p>
      <Button kind="main" wide busy={start.busy} disabled={busy || !coin} onClick={start.run}>
        Launch
      </Button>
      <p ref={line} role="status">
        {status}
      </p>
      {asked && (
        <Ask
          question={`Launch $${asked.coin.ticker}?`}
          line={<Terms coin={asked.coin} rate={rate} />}
          yes="Launch"
          onYes={launch}
          onClose={() => {
            // So far only the pot was read and the picture prepared, so there is nothing to undo.
            setAsked(null)
            setStatus('Not launched.')
          }}
        />
      )}
    </Card>
  )
}

function Terms({ coin: { ladder, picture }, rate }: { coin: NewCoin; rate: number }) {
  const steps = ladder.plan.length
  // For 20 steps and a picture of 10,000 bytes this gives 51,040 satoshis, of which 47,000 are for
  // the indexer.
  const { sats, indexing } = launchCost(steps, picture.size)
  return (
    <>
      <p>
        Two transactions from your wallet: the coin with its picture, then its ladder of {steps} steps. It costs about{' '}
        {launchPriceText(sats, rate)} (the token indexer's {groupDigits(indexing)} sats, and the fees).
      </p>
      <p>
        Four fifths of the supply go on the ladder, every step paying into the coin's pot, and anyone can sell back to
        it. The last fifth is held in the pot. When all {steps} steps sell, the pot (
        {launchMoneyText(ladder.total, rate)}, less 1% each to #1 and #2) and that fifth become the coin's pool, so it
        keeps trading; none of the pot goes to you.
      </p>
    </>
  )
}
