import styles from './phrase-words.module.css'

/** The words of a phrase, numbered as they are to be written down. */
export const PhraseWords = ({ phrase }: { phrase: string }) => (
  <ol className={styles.words}>
    {phrase.split(' ').map((word, i) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: a phrase may hold the same word twice, and never changes.
      <li key={i}>{word}</li>
    ))}
  </ol>
)
