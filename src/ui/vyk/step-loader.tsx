import styles from './step-loader.module.css'

interface StepLoaderProps {
  text?: string
  /** A second, quieter line. */
  sub?: string
  /** The names of a long action's steps. `at` is the index of the step that is running now. */
  steps?: readonly string[]
  at?: number
  /** The picture's height in pixels. */
  size?: number
}

/** The animation for long waits. It also shows how far a long action has got. */
export function StepLoader({ text, sub, steps, at = 0, size = 84 }: StepLoaderProps) {
  return (
    <div className={styles.loader}>
      <picture>
        <source srcSet="./brand/vyk-still.gif" media="(prefers-reduced-motion: reduce)" />
        <img src="./brand/vyk-loader.gif" alt="" height={size} style={{ height: size }} />
      </picture>
      <p role="status" className={styles.text}>
        {text}
      </p>
      {steps && <StepList steps={steps} at={at} />}
      {sub && <p className={styles.sub}>{sub}</p>}
    </div>
  )
}

/** A long action's steps, side by side. Those before `at` are done. */
export function StepList({ steps, at }: { steps: readonly string[]; at: number }) {
  return (
    <ol aria-label="How far it has got" className={styles.steps}>
      {steps.map((step, i) => (
        <li key={step} className={i < at ? styles.done : undefined} aria-current={i === at ? 'step' : undefined}>
          {step}
        </li>
      ))}
    </ol>
  )
}
