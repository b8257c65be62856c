import { type ReactNode, useId } from 'react'
import { Button, Buttons } from '../controls/button.tsx'
import { Facts } from '../lists/facts.tsx'
import { OnItsWay } from '../money/on-its-way.tsx'
import { ErrorLine } from '../notice.tsx'
import { ignoreSecondTap } from '../page/second-tap.ts'
import styles from './ask.module.css'
import { Tray } from './tray.tsx'

interface AskProps {
  /** A picture of what the question is about, such as a face. */
  picture?: ReactNode
  question: ReactNode
  /** What the user should know before answering. */
  line?: ReactNode
  /** Rows below the question, such as `{ 'You pay': '1.52 BSV' }`. */
  facts?: Readonly<Record<string, ReactNode>>
  /** The words on the button that says yes: "Send now". */
  yes: string
  danger?: boolean
  busy?: boolean
  error?: string | null
  onYes: () => void
  onClose: () => void
}

/** Keeps each amount of BSV or sats on one line with its unit. */
const withWholeAmounts = (text: string): string => text.replace(/(\d) (BSV|sats)\b/g, '$1\u00a0$2')

/** Asks one question before something important is done, such as a payment. */
export function Ask({
  picture,
  question,
  line,
  facts = {},
  yes,
  danger,
  busy = false,
  error,
  onYes,
  onClose,
}: AskProps) {
  const id = useId()
  return (
    <Tray labelledBy={id} busy={busy} onClose={onClose}>
      <header>
        {picture}
        <h2 id={id}>{typeof question === 'string' ? withWholeAmounts(question) : question}</h2>
        {line && <div className={styles.line}>{line}</div>}
      </header>
      {Object.keys(facts).length > 0 && <Facts rows={facts} />}
      <ErrorLine text={error} />
      <OnItsWay />
      <Buttons>
        <Button wide disabled={busy} onClick={onClose}>
          Back
        </Button>
        <Button
          wide
          kind={danger ? 'danger' : 'main'}
          busy={busy}
          onClick={(event) => {
            ignoreSecondTap(event)
            onYes()
          }}
        >
          {yes}
        </Button>
      </Buttons>
    </Tray>
  )
}
