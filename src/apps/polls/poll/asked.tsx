import { hosts } from '#common/hosts.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Card } from '#ui/lists/card.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { NameOf } from '#ui/people/name-of.ts'
import { useRead } from '#ui/use-read.ts'
import { InvitationButtons } from '../asking/invitation-buttons.tsx'
import { type Poll, votePage } from '../data/poll.ts'
import { invitationsOf } from '../data/unfinished.ts'
import { Bar } from '../marks.tsx'
import styles from './poll.module.css'

/** For the person who asked: the election's page to share, and its invitations. */
export function YoursToRun({ poll }: { poll: Poll }) {
  const page = `${votePage()}#${poll.txid}`
  const { votes, invited = 0 } = poll
  const invitations = useRead(poll.who === 'invite' ? poll.txid : null, invitationsOf)
  return (
    <Card>
      <h2>Yours to run</h2>
      <Field
        readOnly
        label="The election's page"
        value={page}
        hint="Its question, its turnout, and the result once it is in, for anybody."
        onFocus={({ target }) => target.select()}
      />
      <CopyButton text={page}>Copy link</CopyButton>
      {poll.who === 'invite' && (
        <>
          <p>
            {groupDigits(votes)} of {groupDigits(invited)} have voted
          </p>
          <Bar of={invited > 0 ? votes / invited : 0} />
          {invitations.data && <InvitationButtons txid={poll.txid} {...invitations.data} />}
          {invitations.state === 'empty' && (
            <p className="quiet">
              The invitations were made on another device: they are there, and in its wallet file.
            </p>
          )}
        </>
      )}
    </Card>
  )
}

/** Every vote with its voter, so that anybody can count them. A sealed vote shows no answer until it is revealed. */
export function Ledger({ poll: { ledger, options } }: { poll: Poll }) {
  const saidIn = ({ choice, choices, commit, revealed }: Poll['ledger'][number]): string =>
    commit && !revealed
      ? 'sealed'
      : (choices ?? (choice === undefined ? [] : [choice])).map((at) => options[at] ?? '?').join(', ')
  return (
    <details className={styles.ledger}>
      <summary>Every vote, on chain ({groupDigits(ledger.length)})</summary>
      <ul>
        {ledger.map((vote) => (
          <li key={vote.txid}>
            <span>
              <NameOf address={vote.voter} />
            </span>
            <span>{saidIn(vote)}</span>
            <button type="button" onClick={() => openExternalUrl(`${hosts.explorerPages}/tx/${vote.txid}`)}>
              {vote.txid.slice(0, 8)}…
            </button>
          </li>
        ))}
      </ul>
    </details>
  )
}
