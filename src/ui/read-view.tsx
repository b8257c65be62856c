import type { ReactNode } from 'react'
import { plainErrorText } from '#common/errors.ts'
import { Button } from './controls/button.tsx'
import { Empty } from './empty.tsx'
import { Icon } from './icon.tsx'
import { Notice } from './notice.tsx'
import styles from './read-view.module.css'
import { Spinner } from './spinner.tsx'
import type { Read } from './use-read.ts'

interface ReadViewProps<T> {
  read: Read<T>
  /** The text to show while loading. */
  loading?: string
  /** The title for a failed reading; the reason stands below it. */
  failed?: string
  /** Shows grey rows while loading, instead of a spinner. */
  shape?: 'rows'
  /** What to show if the answer is empty, preferably with what the user can do about it. */
  empty: ReactNode
  children: (data: T) => ReactNode
}

/** Shows what `useRead` returned, in each of its four states: loading, failed, empty or there. */
export function ReadView<T>({ read, loading = 'Reading…', failed, shape, empty, children }: ReadViewProps<T>) {
  if (read.state === 'loading') {
    return shape ? (
      <Ghosts loading={loading} />
    ) : (
      <div className={styles.still}>
        <Spinner label={loading} />
      </div>
    )
  }
  if (read.state === 'failed') {
    return (
      <div role="alert">
        <Empty
          failed
          title={failed}
          text={plainErrorText(read.error)}
          action={
            <Button icon={<Icon name="resync" size={18} />} onClick={read.again} busy={read.reading}>
              Try again
            </Button>
          }
        />
      </div>
    )
  }
  return (
    <>
      {read.error && <Notice tone="warn">{`This may be out of date. ${plainErrorText(read.error)}`}</Notice>}
      {read.state === 'there' && children(read.data)}
      {read.state === 'empty' && (typeof empty === 'string' ? <Empty text={empty} /> : empty)}
    </>
  )
}

const Ghosts = ({ loading }: { loading: string }) => (
  <div role="status" className={styles.coming}>
    <small>{loading}</small>
    {[70, 52, 64].map((width) => (
      <div key={width} aria-hidden="true">
        <i />
        <span>
          <i style={{ width: `${width}%` }} />
          <i style={{ width: `${width - 18}%` }} />
        </span>
      </div>
    ))}
  </div>
)
