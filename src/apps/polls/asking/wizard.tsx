// Asking a poll, or setting up an election, in six steps.
import { useState } from 'react'
import { messageOf } from '#common/errors.ts'
import { type Published, publishElection } from '#people/polls/publish.ts'
import { unfinishedElections } from '#people/polls/unfinished.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import { Icon } from '#ui/icon.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { useAction } from '#ui/use-action.ts'
import styles from '../polls.module.css'
import { electionOf, type Form, NEW_FORM, reached, STEPS } from './form.ts'
import { LookStep, QuestionStep, ReviewStep, SecrecyStep, VotersStep, WhenStep } from './steps.tsx'

const SCREENS = [QuestionStep, VotersStep, SecrecyStep, WhenStep, LookStep, ReviewStep]
const LAST = STEPS.length - 1

export type Progress = { labels: readonly string[]; at: number } | null

interface WizardProps {
  walletName: string
  onDone: (published: Published, form: { question: string; org: string }) => void
  onCancel: () => void
  /** It may stand on chain already: it is finished from the first page, never asked a second time. */
  onUnfinished: (said: string) => void
}

export function Wizard({ walletName, onDone, onCancel, onUnfinished }: WizardProps) {
  const [form, setForm] = useState<Form>(NEW_FORM)
  const [step, setStep] = useState(0)
  const [progress, setProgress] = useState<Progress>(null)
  const change = (fields: Partial<Form>) => setForm((before) => ({ ...before, ...fields }))

  const publish = useAction(async () => {
    try {
      const published = await publishElection(electionOf(form), setProgress)
      onDone(published, { question: form.question.trim(), org: form.orgName.trim() })
    } catch (error) {
      setProgress(null)
      if (unfinishedElections().some(({ question }) => question === form.question.trim()))
        onUnfinished(messageOf(error))
      throw error
    }
  })

  const far = reached(form)
  const Screen = SCREENS[step] ?? QuestionStep
  const missing = STEPS[step]?.missing(form) ?? null
  const help = missing ?? (step === LAST ? `asked as ${form.orgName.trim() || walletName || 'your wallet'}` : undefined)
  return (
    <>
      <Page label="New election">
        <ol className={styles.steps}>
          {STEPS.map(({ name }, at) => (
            <li key={name}>
              <button
                type="button"
                aria-current={at === step ? 'step' : undefined}
                disabled={publish.busy || (at > step && at > far)}
                onClick={() => setStep(at)}
              >
                <i aria-hidden="true">{at < step ? <Icon name="done" size={12} /> : at + 1}</i>
                {name}
              </button>
            </li>
          ))}
        </ol>
        {progress ? (
          <Steps progress={progress} />
        ) : (
          <>
            <h2>{STEPS[step]?.title}</h2>
            <Screen form={form} change={change} walletName={walletName} />
          </>
        )}
        <ErrorLine text={publish.error} />
      </Page>
      <Foot help={help}>
        <Buttons>
          <Button disabled={publish.busy} onClick={() => (step === 0 ? onCancel() : setStep(step - 1))}>
            {step === 0 ? 'Cancel' : 'Back'}
          </Button>
          {step < LAST ? (
            <Button kind="main" disabled={missing !== null} onClick={() => setStep(step + 1)}>
              Next
            </Button>
          ) : (
            <Button kind="main" busy={publish.busy} disabled={far < STEPS.length} onClick={publish.run}>
              Publish
            </Button>
          )}
        </Buttons>
      </Foot>
    </>
  )
}

/** What is being done, one line a step. */
export const Steps = ({ progress: { labels, at } }: { progress: NonNullable<Progress> }) => (
  <ol className={styles.work} aria-label="How far it has got" aria-live="polite">
    {labels.map((label, step) => (
      <li
        key={label}
        aria-current={step === at ? 'step' : undefined}
        className={step < at ? styles.done : step > at ? styles.coming : undefined}
      >
        <Icon name={step < at ? 'done' : 'pulse'} size={16} />
        {label}
      </li>
    ))}
  </ol>
)
