import type { FeedPost } from '#people/feed/feed.ts'
import { IconButton } from '#ui/controls/button.tsx'
import { newOwnMarks } from '#ui/people/own-marks.ts'
import styles from './community-board.module.css'
import { scoreOf } from './ranking.ts'
import { vote } from './say.ts'

/** The user's votes, each with how many of its kind the post had before. */
const votes = newOwnMarks<{ way: 1 | -1; before: number }>()

interface VotesProps {
  post: FeedPost
  /** Hides the score, for the line under a comment. */
  small?: boolean
  tell: (failure: unknown) => void
}

export function Votes({ post, small, tell }: VotesProps) {
  const { likes, dislikes } = post
  const { way: mine, before } = votes.useMark(post.txid) ?? { way: 0, before: 0 }
  // The network counts the vote later, and then it must not be added again.
  const shown = scoreOf({
    likes: mine > 0 ? Math.max(likes, before + 1) : likes,
    dislikes: mine < 0 ? Math.max(dislikes, before + 1) : dislikes,
  })
  const cast = (way: 1 | -1) => {
    if (way !== mine) votes.set(post.txid, { way, before: way > 0 ? likes : dislikes })
    vote(post.txid, way > 0).catch(tell)
  }
  const look = [styles.votes, small && styles.small, mine > 0 && styles.up, mine < 0 && styles.down]
  return (
    <span className={look.filter(Boolean).join(' ')}>
      <IconButton label="Vote up" aria-pressed={mine > 0} onClick={() => cast(1)}>
        <i aria-hidden="true" />
      </IconButton>
      {!small && <b>{shown}</b>}
      <IconButton label="Vote down" aria-pressed={mine < 0} onClick={() => cast(-1)}>
        <i aria-hidden="true" />
      </IconButton>
    </span>
  )
}
