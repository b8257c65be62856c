// Asks once before each step of an order, because most of them move money or can't be taken back.
import { type ReactNode, useState } from 'react'
import { Failure } from '#common/errors.ts'
import { quoted } from '#common/texts/quoted.ts'
import { type Side, type Step, type StepTaken, takeStep } from '#people/market/orders.ts'
import { isEscrowed, type MarketOrder } from '#people/market/reading.ts'
import { Choices } from '#ui/controls/choices.tsx'
import { useDraft, writingAt } from '#ui/controls/draft.ts'
import { Field, TextBox } from '#ui/controls/field.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { useAction } from '#ui/use-action.ts'
import styles from '../market.module.css'

/**
 * `order` is a snapshot from the moment of asking. `afterSteps` later compares its status with the
 * listed one, so it must not be updated afterwards.
 */
export interface Asked {
  order: MarketOrder
  side: Side
  step: Step
}

/** The names of the buttons, and what to say once a step is done. */
export const STEP_NAMES: Readonly<Record<Step, { press: string; done: string }>> = {
  fulfil: { press: 'Mark shipped', done: 'Marked shipped' },
  receive: { press: 'It arrived', done: 'Marked received' },
  dispute: { press: 'Something is wrong', done: 'Problem raised' },
  review: { press: 'Leave a review', done: 'Review left' },
}

const NOTHING_SAID = { said: '' }
/**
 * The keys are strings, as the choices need them; the review turns the chosen one into a number.
 */
const RATINGS = { '1': '★ 1', '2': '★ 2', '3': '★ 3', '4': '★ 4', '5': '★ 5' } as const
type Rating = keyof typeof RATINGS

interface StepQuestionProps extends Asked {
  onDone: (taken: StepTaken) => void
  onClose: () => void
}

/**
 * Looks up the wording and the input for one step, and takes the step only when the user confirms.
 * What the user types goes to a draft outside the component, so closing the dialog does not lose
 * it.
 */
export function StepQuestion({ order, side, step, onDone, onClose }: StepQuestionProps) {
  // The key holds both step and txid, so that a complaint does not turn up as the text of a review
  // of the same order.
  const draft = writingAt(`market ${step} ${order.txid}`, NOTHING_SAID)
  const written = useDraft(draft)
  const { said } = written
  // The stars are not part of the draft: after closing, the words are still there but the rating
  // has to be chosen again.
  const [rating, rate] = useState<Rating | ''>('')
  const inEscrow = isEscrowed(order)
  const thing = order.title ? quoted(order.title) : 'your order'
  // The tracking number, the complaint and the review all use this one text, each under its own
  // draft key.
  const box = { value: said, onChange: (said: string) => draft.change({ said }) }
  // All four entries are built on each render, but only the chosen `record` runs, and only on
  // confirming. Its checks therefore don't complain while the user is still typing.
  const asks: Readonly<Record<Step, { question: string; line: ReactNode; record: () => Record<string, unknown> }>> = {
    fulfil: {
      question: `Mark ${thing} shipped?`,
      line: (
        <>
          <Field focused label="Tracking number, if there is one" maxLength={80} {...box} />
          {inEscrow && <p>This signs your side of releasing the escrow to you.</p>}
        </>
      ),
      // An empty number is allowed, as not every parcel has one.
      record: () => ({ tracking: said.trim() }),
    },
    receive: {
      question: `Did ${thing} arrive?`,
      line: inEscrow && <p>This releases the money in escrow to the seller. It cannot be taken back.</p>,
      record: () => ({}),
    },
    dispute: {
      question: `Something is wrong with ${thing}?`,
      line: (
        <>
          <TextBox focused label="What went wrong?" maxLength={1000} {...box} />
          <p>
            The other side and the arbiters see it.
            {inEscrow && side === 'buyer' && ' It signs your side of refunding the escrow to you.'}
          </p>
        </>
      ),
      // Text of nothing but spaces counts as empty. The failure is thrown inside the action, so it
      // appears in the dialog and the step is not taken.
      record: () => {
        if (!said.trim()) throw new Failure('invalid', 'Say what went wrong.')
        return { body: said.trim() }
      },
    },
    review: {
      question: side === 'seller' ? `How was the buyer of ${thing}?` : `How was ${thing}?`,
      line: (
        <>
          <Choices<Rating | ''>
            label="One to five?"
            options={RATINGS as Record<Rating | '', string>}
            value={rating}
            onChange={rate}
          />
          <TextBox label="A word about it?" maxLength={2000} {...box} />
        </>
      ),
      // '' stands for no choice yet and is refused. A choice of '4' is sent as the number 4, and
      // the words may stay empty.
      record: () => {
        if (!rating) throw new Failure('invalid', 'One to five stars.')
        return { rating: Number(rating), body: said.trim() }
      },
    },
  }
  const { question, line, record } = asks[step]
  const take = useAction(async () => {
    // `record()` runs before `takeStep` is called, so invalid input stops here. The draft is only
    // finished after success, which keeps the text for another try if the step fails.
    const taken = await takeStep(order, side, step, record())
    draft.done(written)
    onDone(taken)
  })
  // `line` is false for receiving an order without escrow, and then the property is left out. Only
  // the lines with input fields get the wrapper.
  return (
    <Ask
      question={question}
      {...(line && { line: step === 'receive' ? line : <div className={styles.asked}>{line}</div> })}
      yes={STEP_NAMES[step].press}
      busy={take.busy}
      error={take.error}
      onYes={take.run}
      onClose={onClose}
    />
  )
}
