// The posts of one board, or of all boards.

import { hosts } from '#common/hosts.ts'
import { counted } from '#common/texts/numbers.ts'
import { type Board, type FeedPost, partsOf, readFeed } from '#people/feed/feed.ts'
import { postPictureUrl } from '#people/pictures/references.ts'
import { Pill } from '#ui/controls/pill.tsx'
import { Page } from '#ui/frame/app-frame.tsx'
import { Tabs } from '#ui/frame/tabs.tsx'
import { startOf } from '#ui/lists/start-of.ts'
import { openExternalUrl } from '#ui/open-external.ts'
import { TipButton } from '#ui/people/tip-button.tsx'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { type Read, useRead } from '#ui/use-read.ts'
import styles from './community-board.module.css'
import { ageOf, authorOf, type Sort, sorted } from './ranking.ts'
import { Votes } from './votes.tsx'

interface FrontProps {
  /**
   * While there is no data, the row of boards holds just the "front page" pill. A failed read is
   * retried together with the posts.
   */
  boards: Read<Board[]>
  /** null for the front page. */
  board: string | null
  sort: Sort
  /**
   * Changes when something was posted, and when the user leaves the list or comes back to it. The list is then read
   * again.
   */
  version: string
  /**
   * Null asks for the front page, a slug for that board.
   */
  onBoard: (board: string | null) => void
  onSort: (sort: Sort) => void
  open: (post: FeedPost) => void
  /**
   * Gets the error when a vote can't be sent.
   */
  tell: (failure: unknown) => void
}

/**
 * Reads the posts of the open board, sorts them on each render and shows a row for each. The open
 * board and the order come in as props: a press only reports the wish through onBoard or onSort,
 * and the list changes once the new props arrive.
 */
export function Front({ boards, board, sort, version, onBoard, onSort, open, tell }: FrontProps) {
  // The front page is read under the key "all", a board under its slug. The order is not part of
  // the key, because the sorting happens here and needs no new read.
  const feed = useRead(board ?? 'all', () => readFeed(board, 150, 'snivvit'), { version })
  // Replaces feed.again in the read given to ReadView, so that one retry also brings back the row
  // of boards if that failed. Boards in another state are left as they are.
  const again = () => {
    feed.again()
    if (boards.state === 'failed') boards.again()
  }
  return (
    <Page label={board ? `t/${board.toLowerCase()}` : 'front page'}>
      <nav aria-label="Boards" className={styles.boards}>
        <Pill pressed={board === null} onClick={() => onBoard(null)}>
          front page
        </Pill>
        {boards.data?.map(({ slug }) => (
          <Pill key={slug} pressed={slug === board} onClick={() => onBoard(slug)}>
            {slug.toLowerCase()}
          </Pill>
        ))}
      </nav>
      <Tabs label="Order" options={{ hot: 'hot', new: 'new', top: 'top' }} value={sort} onChange={onSort} />
      <ReadView<FeedPost[]> read={{ ...feed, again }} shape="rows" loading="loading…" empty="nothing here yet">
        {(posts) => (
          <ol className={styles.list}>
            {sorted(posts, sort).map((post) => (
              <li key={post.txid}>
                <Votes post={post} tell={tell} />
                <Item post={post} board={board} onBoard={onBoard} open={() => open(post)} />
              </li>
            ))}
          </ol>
        )}
      </ReadView>
    </Page>
  )
}

interface ItemProps {
  post: FeedPost
  /**
   * Null on the front page. Only then does a row name the board of its post, since on a board's
   * own page the name would just be repeated.
   */
  board: string | null
  onBoard: (board: string) => void
  open: () => void
}

/**
 * Both the title and the picture open the post. The picture button is therefore kept out of the
 * tab order and hidden from screen readers, which would otherwise meet the same action twice.
 */
function Item({ post, board, onBoard, open }: ItemProps) {
  // If this gives no address, the button shows the word "self" in place of a picture.
  const picture = postPictureUrl(post.image)
  const { txid, anon, replies } = post
  return (
    <>
      <div>
        <button type="button" className={styles.title} onClick={open}>
          {startOf(partsOf(post.body).title)}
        </button>
        <p className={styles.line}>
          submitted {ageOf(post.ts)} by {authorOf(post)}
          {!board && post.board && (
            <>
              {' to '}
              <button type="button" className={styles.to} onClick={() => onBoard(post.board ?? '')}>
                t/{startOf(post.board.toLowerCase())}
              </button>
            </>
          )}
        </p>
        <p className={styles.line}>
          <button type="button" onClick={open}>
            {counted(replies, 'comment')}
          </button>
          <button type="button" onClick={() => openExternalUrl(`${hosts.explorerPages}/tx/${txid}`)}>
            on chain
          </button>
          <TipButton post={txid} anon={anon} app="snivvit" label="tip" />
        </p>
      </div>
      <button type="button" className={styles.thing} tabIndex={-1} aria-hidden="true" onClick={open}>
        {picture ? <StrangersPicture src={picture} alt="" loading="lazy" /> : 'self'}
      </button>
    </>
  )
}
