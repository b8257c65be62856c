import type { FeedPost } from '#people/feed/feed.ts'
import { IconButton } from '#ui/controls/button.tsx'
import { newOwnMarks } from '#ui/people/own-marks.ts'
import styles from './community-board.module.css'
import { scoreOf } from './ranking.ts'
import { vote } from './say.ts'

const votes = newOwnMarks<1 | -1>()

interface VotesProps {
  post: FeedPost
  /** Hides the score, for the line under a comment. */
  small?: boolean
  tell: (failure: unknown) => void
}

export function Votes({ post, small, tell }: VotesProps) {
  const mine = votes.useMark(post.txid) ?? 0
  const cast = (way: 1 | -1) => {
    votes.set(post.txid, way)
    vote(post.txid, way > 0).catch(tell)
  }
  const look = [styles.votes, small && styles.small, mine > 0 && styles.up, mine < 0 && styles.down]
  return (
    <span className={look.filter(Boolean).join(' ')}>
      <IconButton label="Vote up" aria-pressed={mine > 0} onClick={() => cast(1)}>
        <i aria-hidden="true" />
      </IconButton>
      {!small && <b>{scoreOf(post) + mine}</b>}
      <IconButton label="Vote down" aria-pressed={mine < 0} onClick={() => cast(-1)}>
        <i aria-hidden="true" />
      </IconButton>
    </span>
  )
}
