/*
 * Builds the page of one video: the player, its details, a tip, library or sale part, and the
 * comments with a box to write one. Whether the video has a post decides most of it: without one
 * there is no author, like button, tip, comment list or composer. The read thread supplies the
 * replies and a fresher copy of the post. Posting and announcing both run through the shared
 * `work`, then report to the parent through a callback.
 */
import { openApp } from '#common/open-app.ts'
import { agoText } from '#common/texts/ages.ts'
import { formatBytes } from '#common/texts/file-size.ts'
import { counted } from '#common/texts/numbers.ts'
import { authorName, readThread } from '#people/feed/feed.ts'
import { Button } from '#ui/controls/button.tsx'
import { Composer } from '#ui/controls/composer.tsx'
import { useDraft, writingAt } from '#ui/controls/draft.ts'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import { KnownFace } from '#ui/people/known-face.tsx'
import { Speech } from '#ui/people/speech.tsx'
import { TipButton } from '#ui/people/tip-button.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import type { Work } from '#ui/use-work.ts'
import { LikeButton } from './like-button.tsx'
import styles from './ploove.module.css'
import { SaleCard } from './sale-card.tsx'
import { Screen } from './screen.tsx'
import { comment, isUntold, tellOf, type Video } from './videos.ts'

interface WatchProps {
  video: Video
  /** Whether the user holds the video. */
  isOwn: boolean
  /**
   * Goes into the read of the thread. Nothing here changes it: after a comment is posted the
   * parent only hears `onWritten`, so raising it is up to the parent.
   */
  version: number
  /**
   * May be empty; the help under the composer then leaves out the "as …" part.
   */
  walletName: string
  /**
   * Shared by commenting, announcing and liking, so one busy flag holds both the composer and the
   * announce button.
   */
  work: Work
  /** Called when a comment was posted. The network lists it a few seconds later. */
  onWritten: (text: string) => void
  onAnnounced: (text: string) => void
}

/**
 * The blank comment. It stands outside the component so that each render passes the same object.
 */
const NOTHING = { text: '' }

/** One video, with what people say about it. */
export function Watch({ video, isOwn, version, walletName, work, onWritten, onAnnounced }: WatchProps) {
  const { title, about, post, size } = video
  // The key is undefined for a video without a post. The result is then not shown, because the
  // comments are only drawn when there is a post.
  const thread = useRead(post?.txid, readThread, { version })
  // The origin is part of the key, so each video keeps its own half-written comment.
  const draft = writingAt(`ploove ${video.origin}`, NOTHING)
  const written = useDraft(draft)
  // Until the thread has loaded, the like button works with the post that came with the video.
  // Name, age and tip keep using that first one.
  const latest = thread.data?.post ?? post
  const name = post && (post.anon ? 'Somebody' : authorName(post))
  const untold = isUntold(video)
  // A missing or zero size leaves the figure out and keeps the rest of the sentence.
  const onChain = size ? `${formatBytes(size)}, all of it on chain` : 'all of it on chain'

  // `on` is the txid of the post that is commented on. The order matters: the draft is closed only
  // after the comment went through, so a failure skips that step and the typed text is not given
  // up.
  const say = (on: string) =>
    work.run(async () => {
      await comment(written.text.trim(), on)
      // `written` is the draft from the render in which the user pressed Post, the same one whose
      // text was just sent.
      draft.done(written)
      onWritten('Comment posted: it appears once the network has it.')
    })
  const tell = () =>
    work.run(async () => {
      await tellOf(video)
      onAnnounced('Everybody can watch it in a moment.')
    })
  return (
    <>
      <Page label={title}>
        <Screen video={video} />
        <div className={styles.told}>
          <h2>{title}</h2>
          {post && latest ? (
            <div className={styles.by}>
              <KnownFace address={post.author_addr} name={name ?? ''} size={44} />
              <span>
                <b>{name}</b>
                <small>
                  {agoText(post.ts * 1000)} · {onChain}
                </small>
              </span>
              <LikeButton post={latest} work={work} />
            </div>
          ) : (
            <small>{onChain}</small>
          )}
          {about && <p className={styles.about}>{about}</p>}
          {post && !isOwn && (
            <div className={styles.tip}>
              <TipButton post={post.txid} anon={post.anon} app="ploove" label={`Tip ${name}`} />
            </div>
          )}
          {isOwn ? (
            <section className={styles.card}>
              <p>
                <b>It is yours</b>
                <small>{untold ? 'Not announced yet.' : 'to keep, send or sell: in the Library'}</small>
              </p>
              {!untold ? (
                <Button onClick={() => openApp('library')}>Library</Button>
              ) : (
                <Button kind="main" busy={work.busy} onClick={tell}>
                  Show everybody
                </Button>
              )}
            </section>
          ) : (
            <SaleCard video={video} />
          )}
        </div>
        {post && (
          <section className={styles.comments} aria-label="Comments">
            <ReadView read={thread} loading="Reading the comments…" empty="">
              {({ replies }) => (
                <>
                  <h3>{replies.length > 0 ? counted(replies.length, 'comment') : 'No comments yet'}</h3>
                  {replies
                    .toSorted((a, b) => b.ts - a.ts)
                    .map((reply) => {
                      const who = reply.anon ? 'Somebody' : authorName(reply)
                      // Post times are in seconds and are multiplied by 1000 for the age text:
                      // 1,700,000,000 becomes 1,700,000,000,000.
                      return (
                        <Speech
                          key={reply.txid}
                          face={<KnownFace address={reply.author_addr} name={who} />}
                          name={who}
                          at={`· ${agoText(reply.ts * 1000)}`}
                        >
                          <p className={styles.about}>{reply.body}</p>
                        </Speech>
                      )
                    })}
                </>
              )}
            </ReadView>
          </section>
        )}
      </Page>
      {post && (
        <Foot>
          <Composer
            label="Say something"
            send="Post"
            maxLength={2000}
            value={written.text}
            busy={work.busy}
            onChange={(text) => draft.change({ text })}
            onSend={() => say(post.txid)}
            help={`Written on chain${walletName && ` as ${walletName}`}. Nobody can take it down, not even you.`}
          />
        </Foot>
      )}
    </>
  )
}
