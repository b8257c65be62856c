import { useState } from 'react'
import type { CheckLine } from '#chain/ballots/check.ts'
import { messageOf } from '#common/errors.ts'
import { Button } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { Card } from '#ui/lists/card.tsx'
import { Notice } from '#ui/notice.tsx'
import { ProgressBar } from '#ui/spinner.tsx'
import { useAction } from '#ui/use-action.ts'
import { checkElection } from '../data/check-election.ts'
import type { Poll } from '../data/poll.ts'
import styles from './poll.module.css'

/** Lets anybody check a whole election on their own device, from its public ballots. */
export function Check({ poll, voter }: { poll: Poll; voter: string | null }) {
  const [progress, setProgress] = useState({ percent: 0, text: 'Reading the ballots from the network…' })
  const [result, setResult] = useState<{ lines: CheckLine[]; mine: CheckLine | null } | null>(null)
  const check = useAction(async () => {
    setResult(null)
    setProgress({ percent: 0, text: 'Reading the ballots from the network…' })
    try {
      setResult(await checkElection(poll, voter, (percent, text) => setProgress({ percent, text })))
    } catch (error) {
      setResult({ lines: [{ ok: false, text: `The ballots could not be read: ${messageOf(error)}` }], mine: null })
    }
  })
  return (
    <Card>
      <h2>Check it yourself</h2>
      {!result && !check.busy && (
        <p className="quiet">
          Check every ballot's proofs, the registrar's signature on its token{poll.final && ', and the count'}, here,
          from the records on chain.
        </p>
      )}
      {check.busy && (
        <div role="status" className={styles.checking}>
          <span>{progress.text}</span>
          <ProgressBar label="Checking the election" value={progress.percent} />
        </div>
      )}
      {result && (
        <ol className={styles.checked}>
          {result.lines.map(({ ok, text }) => (
            <li key={text} className={ok ? styles.sound : styles.unsound}>
              <Icon name={ok ? 'done' : 'bad'} size={16} />
              <p>{text}</p>
            </li>
          ))}
        </ol>
      )}
      {result?.mine && (
        <Notice tone={result.mine.ok ? 'good' : 'bad'} {...(result.mine.ok && { sign: 'safe' })}>
          {result.mine.text}
        </Notice>
      )}
      <Button busy={check.busy} onClick={check.run}>
        {result ? 'Verify again' : 'Verify this election'}
      </Button>
    </Card>
  )
}
