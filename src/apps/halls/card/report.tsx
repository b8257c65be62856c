/*
 * Leads the user from an offer through a choice of reasons to a word of thanks. `step` decides
 * what is drawn, while `useAction` runs the sending and supplies the busy flag and the error text.
 * Only an accepted report moves on to the last step; after a refusal the reasons stay on screen
 * for another try.
 */
import { useState } from 'react'
import { Failure } from '#common/errors.ts'
import { Button } from '#ui/controls/button.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { useAction } from '#ui/use-action.ts'
import type { ReportOutcome } from '../exhibits/source.ts'
import styles from './work-card.module.css'

/**
 * The chosen text is itself what gets sent, and it is the React key of its button, so no two may
 * be equal.
 */
const REPORT_REASONS = [
  'Not for kids',
  'Hateful',
  "Someone's private picture",
  'Spam or a scam',
  'Something else',
] as const

interface ReportProps {
  readonly send: (why: string) => Promise<ReportOutcome> | undefined
  readonly onReported: () => void
}

/** Lets the user report a picture, which takes it down for everybody until a founder looks at it. */
export function Report({ send, onReported }: ReportProps) {
  const [step, setStep] = useState<'offer' | 'ask' | 'done'>('offer')
  const report = useAction(async (why: string) => {
    const outcome = await send(why)
    // No outcome at all counts as a refusal too. With `||`, an empty error text also gives way to
    // the general sentence.
    if (!outcome?.ok) throw new Failure('refused', outcome?.error || "The report didn't go through. Try again.")
    setStep('done')
    onReported()
  })
  if (step === 'done') return <Notice tone="good">Thanks. It's down for everyone until a founder looks at it.</Notice>
  if (step === 'offer')
    return (
      <Button kind="quiet" title="Take it down until a founder looks" onClick={() => setStep('ask')}>
        Report
      </Button>
    )
  return (
    <section aria-label="Why report it" className={styles.report}>
      <p>Why report it? It comes down for everyone until a founder looks.</p>
      <div>
        {REPORT_REASONS.map((why) => (
          <Button key={why} disabled={report.busy} onClick={() => report.run(why)}>
            {why}
          </Button>
        ))}
        <Button
          kind="quiet"
          disabled={report.busy}
          onClick={() => {
            // The action outlives the change of step, so an old error would otherwise reappear
            // when the reasons are opened again.
            report.clearError()
            setStep('offer')
          }}
        >
          Never mind
        </Button>
      </div>
      <ErrorLine text={report.error} />
    </section>
  )
}
