import type { ReactNode } from 'react'
import { Button } from './controls/button.tsx'
import { ErrorLine, Notice } from './notice.tsx'
import styles from './read-view.module.css'
import { Spinner } from './spinner.tsx'
import type { Read } from './use-read.ts'

interface ReadViewProps<T> {
  read: Read<T>
  /** What is said while there is nothing yet. */
  loading?: string
  /** What is said when the answer holds nothing; best with what to do about it. */
  empty: ReactNode
  children: (data: T) => ReactNode
}

/** The four states of something that is read: on its way, failed, empty, there. */
export function ReadView<T>({ read, loading = 'Reading…', empty, children }: ReadViewProps<T>) {
  if (read.state === 'loading') {
    return (
      <div className={styles.still}>
        <Spinner label={loading} />
      </div>
    )
  }
  if (read.state === 'failed') {
    return (
      <div className={styles.failed}>
        <ErrorLine text={read.error} />
        <Button onClick={read.again} busy={read.reading}>
          Try again
        </Button>
      </div>
    )
  }
  return (
    <>
      {read.error && <Notice tone="warn">{`This may be out of date. ${read.error}`}</Notice>}
      {read.state === 'empty' ? <div className={styles.still}>{empty}</div> : children(read.data)}
    </>
  )
}
