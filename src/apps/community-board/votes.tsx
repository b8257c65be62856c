import type { FeedPost } from '#people/feed/feed.ts'
import { IconButton } from '#ui/controls/button.tsx'
import { newOwnMarks } from '#ui/people/own-marks.ts'
import styles from './community-board.module.css'
import { scoreOf } from './ranking.ts'
import { vote } from './say.ts'

/** The user's votes, with how many of each kind the post had before the user's first one of that kind. */
const votes = newOwnMarks<{ way: 1 | -1; before: Partial<Pick<FeedPost, 'likes' | 'dislikes'>> }>()

interface VotesProps {
  post: FeedPost
  /** Hides the score, for the line under a comment. */
  small?: boolean
  tell: (failure: unknown) => void
}

export function Votes({ post, small, tell }: VotesProps) {
  const { likes, dislikes } = post
  const { way: mine = 0, before = {} } = votes.useMark(post.txid) ?? {}
  // The network counts the vote later, and then it must not be added again.
  const shown = scoreOf({
    likes: mine > 0 ? Math.max(likes, (before.likes ?? 0) + 1) : likes,
    dislikes: mine < 0 ? Math.max(dislikes, (before.dislikes ?? 0) + 1) : dislikes,
  })
  const cast = (way: 1 | -1) => {
    votes.set(post.txid, { way, before: { ...(way > 0 ? { likes } : { dislikes }), ...before } })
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
