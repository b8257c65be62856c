// One post: in a thread, in the list of a board, or as the preview of a quote.

import { useState } from 'react'
import { hosts } from '#common/hosts.ts'
import type { FeedPost } from '#people/feed/feed.ts'
import { postPictureUrl } from '#people/pictures/references.ts'
import { openExternalUrl } from '#ui/open-external.ts'
import { TipButton } from '#ui/people/tip-button.tsx'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import { APP, flagOf, hueOf, type Index, linesOf, numberOf, posterOf, stampOf } from '../posts.ts'
import styles from './post.module.css'

/** The actions that a post needs from the board around it. */
export interface PostActions {
  /** Opens the reply box with a quote of the post; from a list, it opens the thread first. */
  quote: (post: FeedPost) => void
  openThread: (post: FeedPost) => void
  preview: (post: FeedPost | null) => void
  hide: (txid: string) => void
  report: (post: FeedPost) => void
  /** null if the user does not moderate. */
  pin: ((post: FeedPost) => void) | null
  mark: (poster: string | null) => void
}

interface PostProps {
  post: FeedPost
  index: Index
  /**
   * Whether the post is shown among the posts of its thread. A press on a quote then scrolls to the quoted post. In a
   * list of threads, it opens the quoted thread.
   */
  inThread: boolean
  first: boolean
  hidden: boolean
  marked: string | null
  actions: PostActions
}

export function Post({ post, index, inThread, first, hidden, marked, actions }: PostProps) {
  const [large, setLarge] = useState(false)
  const number = numberOf(post)
  if (hidden) {
    return (
      <p className={styles.hidden}>
        Post No.{number} hidden.{' '}
        <button type="button" onClick={() => actions.hide(post.txid)}>
          [Unhide]
        </button>
      </p>
    )
  }
  const picture = postPictureUrl(post.image)
  const poster = posterOf(post)
  const look = [styles.post, first && styles.first, poster && poster === marked && styles.marked]
  return (
    <article id={`post-${number}`} className={look.filter(Boolean).join(' ')}>
      <Info post={post} index={index} number={number} poster={poster} marked={marked} actions={actions} />
      {picture && (
        <>
          <p className={styles.file}>
            File:{' '}
            <button type="button" onClick={() => openExternalUrl(picture)}>
              {post.image?.slice(0, 12)}…
            </button>
          </p>
          <button
            type="button"
            className={large ? styles.large : styles.picture}
            aria-label={large ? 'Make the picture small' : 'Make the picture large'}
            onClick={() => setLarge(!large)}
          >
            <StrangersPicture src={picture} alt="" loading="lazy" />
          </button>
        </>
      )}
      <Words post={post} index={index} inThread={inThread} actions={actions} />
      <footer>
        {inThread &&
          index.quotedBy
            .get(number)
            ?.map((by) => <Quote key={by} of={by} index={index} inThread={inThread} actions={actions} />)}
        <button type="button" onClick={() => actions.quote(post)}>
          [Reply]
        </button>
        {post.author_addr && <TipButton post={post.txid} anon={post.anon} app={APP} label="[Tip]" />}
        {first && actions.pin && (
          <button type="button" onClick={() => actions.pin?.(post)}>
            {post.sticky ? '[Unpin]' : '[Pin]'}
          </button>
        )}
        <button type="button" onClick={() => actions.hide(post.txid)}>
          [Hide]
        </button>
        <button type="button" onClick={() => actions.report(post)}>
          [Report]
        </button>
      </footer>
      {!inThread && post.replies > 0 && (
        <p className={styles.file}>
          {post.replies} {post.replies === 1 ? 'reply' : 'replies'} omitted. Click Reply to view.
        </p>
      )}
    </article>
  )
}

interface InfoProps extends Pick<PostProps, 'post' | 'index' | 'marked' | 'actions'> {
  number: string
  poster: string | null
}

function Info({ post, index, number, poster, marked, actions }: InfoProps) {
  const flag = flagOf(post)
  const count = (poster && index.posts.get(poster)) || 1
  const colour = { color: 'var(--face-letter)', '--hue': hueOf(poster ?? '') }
  return (
    <header>
      <b>{post.anon ? 'Anonymous' : post.author_name || 'Anonymous'}</b>
      {post.handle && <small>#{post.handle}</small>}
      {poster && (
        <button
          type="button"
          className={styles.id}
          style={colour}
          title={`${count} ${count === 1 ? 'post' : 'posts'} by this ID in this thread`}
          aria-pressed={poster === marked}
          onClick={() => actions.mark(poster === marked ? null : poster)}
        >
          ID: {poster}
          {count > 1 && ` (${count})`}
        </button>
      )}
      {flag?.picture && (
        <StrangersPicture src={flagAddress(flag.picture)} alt={flag.title} title={flag.title} height={12} />
      )}
      {flag?.sign && (
        <span role="img" aria-label={flag.title} title={flag.title}>
          {flag.sign}
        </span>
      )}
      {post.seat === 'founder' && <b className={styles.founder}>## Founder</b>}
      {post.sticky && <span title="Pinned">📌</span>}
      <span className={styles.stamp}>
        {stampOf(post.ts)} No.
        <button type="button" onClick={() => actions.quote(post)}>
          {number}
        </button>
      </span>
    </header>
  )
}

/** The address of a flag's picture on the reader. Uses only the file's name, so that no other server is asked. */
const flagAddress = (image: string): string =>
  `${hosts.reader}/flags/${image
    .split('/')
    .at(-1)
    ?.replace(/[^\w.-]/g, '')}`

function Words({ post, index, inThread, actions }: Pick<PostProps, 'post' | 'index' | 'inThread' | 'actions'>) {
  return (
    <p className={styles.words}>
      {linesOf(post.body).map(({ green, pieces }, line) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a line is known by its place.
        <span key={line} className={green ? styles.green : undefined}>
          {pieces.map((piece, at) =>
            piece.kind === 'quote' ? (
              // biome-ignore lint/suspicious/noArrayIndexKey: a piece is known by its place.
              <Quote key={at} of={piece.of} index={index} inThread={inThread} actions={actions} />
            ) : (
              piece.text
            ),
          )}
        </span>
      ))}
    </p>
  )
}

interface QuoteProps extends Pick<PostProps, 'index' | 'inThread' | 'actions'> {
  of: string
}

/** A link to a quoted post. While the mouse is over the link, the quoted post is shown. */
function Quote({ of, index, inThread, actions }: QuoteProps) {
  const quoted = index.byNumber.get(of)
  const follow = () => {
    actions.preview(null)
    if (!quoted) return
    if (!inThread) return actions.openThread(quoted)
    document.getElementById(`post-${numberOf(quoted)}`)?.scrollIntoView({ behavior: 'smooth', block: 'center' })
  }
  return (
    <button
      type="button"
      className={styles.quote}
      onPointerEnter={({ pointerType }) => pointerType === 'mouse' && quoted && actions.preview(quoted)}
      onPointerLeave={() => actions.preview(null)}
      onClick={follow}
    >
      &gt;&gt;{of}
    </button>
  )
}
