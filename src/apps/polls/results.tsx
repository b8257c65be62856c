/*
 * Draws the card that tells how a poll went: a heading, then either a bar for each answer or a
 * sentence on why there is no result yet, then a row of figures. hasResults decides between bars
 * and sentence. The heading and the bars both take "decided" from resultsOf, so they can't
 * disagree on whether the result is final. Nothing is stored here; it all follows from the poll
 * passed in.
 */
import { groupDigits } from '#common/texts/numbers.ts'
import { Card } from '#ui/lists/card.tsx'
import { Figures } from '#ui/lists/figures.tsx'
import type { Poll } from './data/poll.ts'
import { Bar } from './marks.tsx'
import styles from './polls.module.css'
import { hasResults, relativeText, resultsOf } from './texts.ts'

/** How the vote went, or why that is not known yet. */
export function Results({ poll }: { poll: Poll }) {
  const { status, votes, mode, who, invited = 0, closes, ledger } = poll
  const shown = hasResults(poll)
  // The keys are the labels on screen, and a row whose condition fails is left out. With 30 votes
  // of 120 invited the share is 25%; with nobody invited it is 0%, which avoids dividing by zero.
  // "in 3 hours" loses its "in" to fit "left to vote".
  const figures = {
    [mode === 'encrypted' ? 'ballots cast' : 'votes']: groupDigits(votes),
    ...(mode === 'sealed' && status === 'closed' && { revealed: groupDigits(ledger.filter((v) => v.revealed).length) }),
    ...(who === 'invite' && {
      [`of ${groupDigits(invited)} invited`]: `${invited > 0 ? Math.round((100 * votes) / invited) : 0}%`,
    }),
    ...(status === 'open' && closes && { 'left to vote': relativeText(closes).replace(/^in /, '') }),
  }
  return (
    <Card>
      <h2>{shown ? (resultsOf(poll).decided ? 'Final result' : 'Results so far') : 'Results'}</h2>
      {shown ? <Bars poll={poll} /> : <p className={styles.quiet}>{whyNot(poll)}</p>}
      <Figures rows={figures} />
    </Card>
  )
}

/**
 * Called only when hasResults is false, so public votes don't come here. Sealed polls return in
 * the first two cases, which leaves the trustees' texts to secret ballots.
 */
function whyNot({ mode, status, revealed = 0, trusteesRequired, trustees }: Poll): string {
  if (mode === 'sealed' && status === 'closed')
    return 'The vote has closed, and nobody has revealed their vote yet. Each reveal is checked against what they sealed.'
  if (mode === 'sealed')
    return 'Sealed until the vote closes. Then each voter reveals, and every reveal is checked against what they sealed.'
  if (status !== 'closed')
    return 'Secret until the vote closes. Then the trustees open the total, never a single ballot.'
  // Without a set threshold, all the trustees are counted as required.
  const required = trusteesRequired ?? trustees?.length ?? 0
  return `The vote has closed. The trustees open the total, never a single ballot: ${revealed} of ${required} have.`
}

function Bars({ poll }: { poll: Poll }) {
  const { results, tied, decided } = resultsOf(poll)
  return (
    <ul className={styles.bars}>
      {results.map(({ answer, count, percent, length, leads }, at) => {
        // Every answer with the top count leads, so in a decided tie each of them is marked as
        // tied. Before that, no answer gets a mark.
        const won = leads && decided
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: two answers may read the same.
          <li key={at} className={won ? styles.won : undefined}>
            <p>
              <b>
                {answer}
                {won && (tied ? ' = tied' : ' ✓ most votes')}
              </b>
              <span>
                {groupDigits(count)} · {percent}%
              </span>
            </p>
            <Bar of={length} leads={leads} />
          </li>
        )
      })}
    </ul>
  )
}
