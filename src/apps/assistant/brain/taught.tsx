/*
 * Lists what people taught the assistant and lets a founder decide on each answer. Waiting answers
 * can be kept or turned down; open ones can only be taken back. A decision is sent by id, and then
 * `onDecided` makes the parent read the lists again, as nothing is removed from them here.
 */
import { messageOf } from '#common/errors.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Card } from '#ui/lists/card.tsx'
import type { News } from '#ui/use-work.ts'
import { decideTaught, type TaughtAnswer, type TaughtLists } from '../core/dash.ts'
import styles from './brain.module.css'
import { sinceText } from './texts.ts'

interface TaughtProps {
  lists: TaughtLists
  tell: (news: News) => void
  onDecided: () => Promise<void>
}

export function Taught({ lists: { waiting, open }, tell, onDecided }: TaughtProps) {
  // Turning down and taking back are the same call, with `isKept` false. The error handler is the
  // second argument of `then`, so it hears only a failed decision, not a failure of `onDecided`.
  const decide = ({ id }: TaughtAnswer, isKept: boolean) =>
    decideTaught(id, isKept).then(onDecided, (error: unknown) => tell({ tone: 'bad', text: messageOf(error) }))
  return (
    <Card aria-label="What people taught it">
      <h2>What people taught it</h2>
      {waiting.length + open.length === 0 && <p>Nothing new.</p>}
      {waiting.map((answer) => (
        <div key={`waiting ${answer.id}`} className={styles.taught}>
          <b>{answer.q}</b>
          <p>{answer.a}</p>
          <small>waiting</small>
          <Buttons>
            <Button onClick={() => decide(answer, true)}>Keep it</Button>
            <Button onClick={() => decide(answer, false)}>Turn it down</Button>
          </Buttons>
        </div>
      ))}
      {open.map((answer) => (
        <div key={`open ${answer.id}`} className={styles.taught}>
          <b>{answer.q}</b>
          <p>{answer.a}</p>
          <small>taught in the open {sinceText(answer.made)}</small>
          <Button onClick={() => decide(answer, false)}>Take it back</Button>
        </div>
      ))}
    </Card>
  )
}
