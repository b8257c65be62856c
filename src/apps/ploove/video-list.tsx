import { agoText } from '#common/texts/ages.ts'
import { formatBytes } from '#common/texts/file-size.ts'
import { counted } from '#common/texts/numbers.ts'
import { authorName } from '#people/feed/feed.ts'
import { Still } from '#pieces/media/still.tsx'
import { startOf } from '#ui/lists/start-of.ts'
import { KnownFace } from '#ui/people/known-face.tsx'
import styles from './ploove.module.css'
import { isUntold, type Video } from './videos.ts'

/** "juno · 2 h ago · 14 comments". In the list of the user's own videos, the size replaces the name. */
function lineOf(video: Video): string {
  const { post, size } = video
  const by = size ? formatBytes(size) : post && (post.anon ? 'somebody' : authorName(post))
  const when = post
    ? agoText(post.ts * 1000)
    : isUntold(video)
      ? 'not announced yet'
      : 'everybody can see it in a moment'
  return [by, when, post && post.replies > 0 && counted(post.replies, 'comment')].filter(Boolean).join(' · ')
}

/** The list of videos. In a narrow window, the first one is large. */
export const VideoList = ({ videos, onOpen }: { videos: readonly Video[]; onOpen: (video: Video) => void }) => (
  <ul className={styles.clips}>
    {videos.map((video) => (
      <li key={video.post?.txid ?? video.origin}>
        <button type="button" onClick={() => onOpen(video)}>
          <Still urls={video.urls} className={styles.still} />
          {video.post && !video.size && (
            <span className={styles.face}>
              <KnownFace address={video.post.author_addr} name={authorName(video.post)} size={44} />
            </span>
          )}
          <span className={styles.words}>
            <b>{startOf(video.title)}</b>
            <small>{lineOf(video)}</small>
          </span>
        </button>
      </li>
    ))}
  </ul>
)

/** Grey shapes while the list is being read. */
export const VideosComing = () => (
  <div role="status" aria-label="Reading the videos…" className={styles.coming}>
    <i />
    <span>
      <i />
      <i />
      <i />
    </span>
  </div>
)
