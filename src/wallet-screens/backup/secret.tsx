import { Details } from '#ui/lists/details.tsx'
import { PhraseWords } from '../phrase/phrase-words.tsx'
import styles from './backup.module.css'
import { phraseIn } from './ways.ts'

interface SecretProps {
  /** The wallet's name, or "Everything (3 wallets)". */
  name: string
  text: string
}

/** Shows words or keys for the user to write down. The words of a single phrase are numbered. */
export function Secret({ name, text }: SecretProps) {
  const one = phraseIn(text)
  // biome-ignore lint/a11y/noNoninteractiveTabindex: without something to focus, a keyboard cannot scroll a long text.
  const whole = <pre tabIndex={0}>{text}</pre>
  return (
    <section aria-label="Your backup" className={styles.secret}>
      <header>
        <h3>{name}</h3>
        <p className={styles.hint}>
          Anyone who has this can take everything in it. Don't take a screenshot, and never send it to anyone.
        </p>
      </header>
      {one && <PhraseWords phrase={one.phrase} />}
      {one ? <Details open={one.more}>{whole}</Details> : whole}
    </section>
  )
}
