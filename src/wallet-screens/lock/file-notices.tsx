import { ErrorLine, Notice } from '#ui/notice.tsx'

interface FileNoticesProps {
  errorTitle: string
  error: string | null
  /** What happened when a save was cut short; an error is more urgent. */
  mended: string | null
}

/** What the user should know before typing on. */
export function FileNotices({ errorTitle, error, mended }: FileNoticesProps) {
  if (error) return <ErrorLine title={errorTitle} text={error} />
  if (!mended) return null
  return (
    <Notice tone="warn" title="Your wallet file was mended.">
      {mended}
    </Notice>
  )
}

/** Where the keys are, and where they are not. */
export const KeysNote = () => (
  <p>
    Quenrix stores your keys encrypted on this device only. Nothing is uploaded, and there is no account to recover. If
    you forget this password, import your recovery phrases again.
  </p>
)
