/*
 * Lists threads as buttons and hands the whole post to open when one is pressed; nothing is kept
 * here. A post that names no board is labelled as if its board were "b".
 */
import type { FeedPost } from '#people/feed/feed.ts'
import { postPictureUrl } from '#people/pictures/references.ts'
import { startOf } from '#ui/lists/start-of.ts'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import styles from '../image-board.module.css'

/** Threads as pictures with the beginning of their text. */
export const Catalog = ({ posts, open }: { posts: readonly FeedPost[]; open: (post: FeedPost) => void }) => (
  <ul className={styles.catalog}>
    {posts.map((post) => {
      // May be empty, for example for a thread without a picture; the button then shows the word
      // "text" in its place.
      const picture = postPictureUrl(post.image)
      return (
        <li key={post.txid}>
          <button type="button" onClick={() => open(post)}>
            {picture ? <StrangersPicture src={picture} alt="" loading="lazy" /> : <i>text</i>}
            <small>
              /{startOf(post.board ?? 'b').toLowerCase()}/ · R: {post.replies}
            </small>
            <span>{post.body.slice(0, 140)}</span>
          </button>
        </li>
      )
    })}
  </ul>
)
