import { useState } from 'react'
import { listen } from '#common/events.ts'
import type { FeedPost } from '#people/feed/feed.ts'
import { IconButton } from '#ui/controls/button.tsx'
import styles from './community-board.module.css'
import { scoreOf } from './ranking.ts'
import { vote } from './say.ts'

/** The user's own votes, until the window closes. */
const own = new Map<string, 1 | -1>()
// Another identity has not voted yet. This is never unsubscribed, because `own` lasts as long as the page.
listen('quenrix:signer', () => own.clear())

interface VotesProps {
  post: FeedPost
  /** Leaves out the number of votes, as in the last line of a comment. */
  small?: boolean
  tell: (failure: unknown) => void
}

export function Votes({ post, small, tell }: VotesProps) {
  const [mine, setMine] = useState(own.get(post.txid) ?? 0)
  const cast = (way: 1 | -1) => {
    own.set(post.txid, way)
    setMine(way)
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
