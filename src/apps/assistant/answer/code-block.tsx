/*
 * Draws code under a caption that names its language, or says "code" when that is empty, and gives
 * the same body to the copy button.
 */
import { CopyButton } from '#ui/controls/copy-button.tsx'
import type { Fence } from '../core/chunks.ts'
import styles from './answer.module.css'

export const CodeBlock = ({ language, body }: Pick<Fence, 'language' | 'body'>) => (
  <figure className={styles.code}>
    <figcaption>
      <span>{language || 'code'}</span>
      <CopyButton kind="quiet" text={body} />
    </figcaption>
    {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll along long lines. */}
    <pre tabIndex={0}>{body}</pre>
  </figure>
)
