// Asking a poll, or setting up an election, in six steps.
import { useState } from 'react'
import { messageOf } from '#common/errors.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { useDraft, writingAt } from '#ui/controls/draft.ts'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import { Icon } from '#ui/icon.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { useAction } from '#ui/use-action.ts'
import { type Published, publishElection } from '../data/publish.ts'
import { unfinishedElections } from '../data/unfinished.ts'
import styles from '../polls.module.css'
import { electionOf, type Form, NEW_FORM, reached, STEPS } from './form.ts'
import { LookStep, QuestionStep, ReviewStep, SecrecyStep, VotersStep, WhenStep } from './steps.tsx'

/**
 * Matched to `STEPS` by position, so a step that is added, removed or moved has to change in both
 * lists.
 */
const SCREENS = [QuestionStep, VotersStep, SecrecyStep, WhenStep, LookStep, ReviewStep]
const LAST = STEPS.length - 1

/**
 * `at` is the index of the label being worked on: those before it are done, those after it are
 * still to come. Null when nothing is being published.
 */
type Progress = { labels: readonly string[]; at: number } | null

/**
 * The hook and the wizard both get the draft from here, so what is published is what was typed
 * under the same key.
 */
const asked = () => writingAt('pravel election', NEW_FORM)
/** Elections that are being published, so that another press waits for the same one and does not publish it twice. */
const underWay = new WeakMap<Form, Promise<Published>>()

interface PublishingProps {
  /**
   * Gets the trimmed question and name along with the result, because the draft is already closed
   * by then.
   */
  onDone: (published: Published, form: { question: string; org: string }) => void
  /**
   * Called if publishing failed, but the election may already be on chain. The user then finishes it from the first
   * page, so that it is not published twice.
   */
  onUnfinished: (said: string) => void
}

/** Publishes the election that is being written. That takes a while, and goes on when another page is opened. */
export function usePublishing({ onDone, onUnfinished }: PublishingProps) {
  const [progress, setProgress] = useState<Progress>(null)
  const action = useAction(async () => {
    const draft = asked()
    // Read when the user presses, not when the page renders, so the last edits are included.
    const form = draft.now()
    const question = form.question.trim()
    try {
      // The lookup goes by the form object itself, not its contents. A second press with the same
      // object waits for the promise that is already running.
      const publishing = underWay.get(form) ?? publishElection(electionOf(form), setProgress)
      // Has to happen before the await; otherwise a press during the wait would find nothing and
      // publish again.
      underWay.set(form, publishing)
      const published = await publishing
      draft.done(form)
      onDone(published, { question, org: form.orgName.trim() })
    } catch (error) {
      // Without this, the next try would get the same failed promise back and could never succeed.
      underWay.delete(form)
      // Tells the two kinds of failure apart by the trimmed question. If no unfinished election
      // has it, the error goes on to the action and the draft stays for another try.
      if (!(await unfinishedElections()).some((one) => one.question === question)) throw error
      draft.done(form)
      onUnfinished(messageOf(error))
    } finally {
      // Runs after success and failure alike, so the list of work gives way to the form again.
      setProgress(null)
    }
  })
  return { ...action, progress }
}

interface WizardProps {
  walletName: string
  /**
   * Comes from the caller, so the state of a running publication does not depend on the wizard
   * staying open.
   */
  publish: ReturnType<typeof usePublishing>
  /**
   * Counted from 0 and kept by the caller.
   */
  step: number
  setStep: (step: number) => void
  onCancel: () => void
}

export function Wizard({ walletName, publish, step, setStep, onCancel }: WizardProps) {
  const draft = asked()
  const { change } = draft
  const form = useDraft(draft)

  // Users can go back freely, but ahead only to the first step that lacks something. With a good
  // question and 0 invitations this is 1, so the steps after "Voters" are locked. It is 6 when
  // nothing is missing, which is what Publish waits for.
  const far = reached(form)
  const Screen = SCREENS[step] ?? QuestionStep
  const missing = STEPS[step]?.missing(form) ?? null
  // What is missing comes first; the name of the asker shows only on a complete last step.
  const help = missing ?? (step === LAST ? `asked as ${form.orgName.trim() || walletName || 'your wallet'}` : undefined)
  return (
    <>
      <Page column label="New election">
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
        {publish.progress ? (
          <Steps progress={publish.progress} />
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
          <Button
            disabled={publish.busy}
            onClick={() => {
              // The same button goes back and, on the first step, cancels. Only cancelling reaches
              // the lines below, which give up the draft.
              if (step > 0) return setStep(step - 1)
              draft.done(form)
              // The error is kept by the caller, so it would otherwise still show when the wizard
              // is opened again.
              publish.clearError()
              onCancel()
            }}
          >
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

/** What is being done, with one line for each step. */
const Steps = ({ progress: { labels, at } }: { progress: NonNullable<Progress> }) => (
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
