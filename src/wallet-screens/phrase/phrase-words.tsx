import styles from './phrase-words.module.css'

/** The words of a phrase, numbered so that they can be written down in order. */
export function PhraseWords({ phrase }: { phrase: string }) {
  const words = phrase.split(' ')
  return (
    <ol className={styles.words} style={{ '--rows': Math.ceil(words.length / 2) } as object}>
      {words.map((word, i) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a phrase may hold the same word twice, and never changes.
        <li key={i}>{word}</li>
      ))}
    </ol>
  )
}
