import { Icon } from '#ui/icon.tsx'
import { Notice } from '#ui/notice.tsx'
import { FOUNDING_STEPS, type FoundingAt, type FoundingStep } from '../deeds/founding.ts'
import styles from './card.module.css'

const ORDER = Object.keys(FOUNDING_STEPS) as FoundingAt[]

function stateOf(step: FoundingAt, { at, failed }: FoundingStep): 'past' | 'now' | 'failed' | 'coming' {
  const own = ORDER.indexOf(step)
  const current = ORDER.indexOf(at)
  if (at === 'done' || own < current) return 'past'
  if (own > current) return 'coming'
  return failed ? 'failed' : 'now'
}

/** Shows which step the founding of a plot has reached. */
export const FoundingSteps = ({ step }: { step: FoundingStep }) => (
  <>
    <ol aria-label={`Founding plot ${step.parcel}`} className={styles.steps}>
      {ORDER.map((name) => {
        const state = stateOf(name, step)
        return (
          <li key={name} data-state={state} aria-current={state === 'now' ? 'step' : undefined}>
            <i>
              {state === 'past' && <Icon name="done" size={16} />}
              {state === 'failed' && <Icon name="close" size={16} />}
            </i>
            {FOUNDING_STEPS[name]}
          </li>
        )
      })}
    </ol>
    <div role="status">
      {step.note && (step.failed ? <Notice tone="bad">{step.note}</Notice> : <p className="quiet">{step.note}</p>)}
    </div>
  </>
)
