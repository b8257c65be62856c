// A board with its threads, or one of its threads.
import { useState } from 'react'
import { later } from '#common/clock.ts'
import { type Board as BoardRow, type FeedPost, readFeed, readThread } from '#people/feed/feed.ts'
import { AdSlot } from '#ui/ads/ad-slot.tsx'
import { Button } from '#ui/controls/button.tsx'
import { useDraft, writingAt } from '#ui/controls/draft.ts'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import type { News, Work } from '#ui/use-work.ts'
import { Banner } from './banner.tsx'
import { useHidden, usePostingIdentity } from './identity.ts'
import styles from './image-board.module.css'
import { APP, byBump, indexOf, inOrder, numberOf } from './posts.ts'
import { type Draft, EMPTY_DRAFT, pin, report, writePost } from './say.ts'
import { Catalog } from './thread/catalog.tsx'
import { Post, type PostActions } from './thread/post.tsx'
import { Library } from './writing/library.tsx'
import { QuickReply } from './writing/quick-reply.tsx'

/** How long to wait after posting, and after pinning, before the posts are read again. */
const SHOWN_MS = 4000
const PINNED_MS = 2000

/**
 * ImageBoard fills this with defaults until the user's flags and rights have been read: no
 * address, no flags, and no right to moderate.
 */
export interface Self {
  address: string | null
  walletName: string
  flags: readonly { code: string; name: string }[]
  moderates: boolean
}

/**
 * With thread null the board's list is shown, otherwise the thread with that txid. The parent owns
 * this choice, so the board changes it through openThread, where null leads back to the list.
 */
interface BoardProps {
  board: BoardRow
  thread: string | null
  openThread: (txid: string | null) => void
  self: Self
  work: Work
  tell: (news: News | null) => void
  onSettings: () => void
  onBuy: () => void
  onChain: () => void
  /** Asks the user why they report a post; null if they changed their mind. */
  askReason: () => Promise<string | null>
}

/**
 * ImageBoard gives this component the slug as its key, so moving to another board starts it with
 * fresh state. Moving between threads of one board does not, which is why the open box for writing
 * is remembered by its place and not as a plain yes or no.
 */
export function Board(props: BoardProps) {
  const { board, thread, openThread, self, work, tell } = props
  const { slug } = board
  // Both reads below take this number, and readAgain raises it to have them read anew.
  const [version, setVersion] = useState(0)
  const [look, setLook] = useState<'catalog' | 'index'>('catalog')
  /** The draft of a reply to a thread, or of a new thread on a board. */
  const draftIn = (place: string) => writingAt(`hexrel ${place}`, EMPTY_DRAFT)
  // The txid of the open thread, or the slug of the board. It names the draft, so a reply half
  // written in one thread does not turn up in another.
  const place = thread ?? slug
  const writtenHere = draftIn(place)
  /** The thread or board whose box for writing is open. */
  const [writingIn, setWritingIn] = useState<string | null>(null)
  // The draft as this render sees it. The post function compares it later with what
  // writtenHere.now() returns, to notice typing that went on during sending.
  const draft = useDraft(writtenHere)
  const [library, setLibrary] = useState(false)
  // What writePost last reported about its progress; null when nothing is being sent.
  const [step, setStep] = useState<string | null>(null)
  const [preview, setPreview] = useState<FeedPost | null>(null)
  const [marked, setMarked] = useState<string | null>(null)
  const [identity] = usePostingIdentity()
  const [hidden, setHidden] = useHidden()
  // The key is the slug whether or not a thread is open, so the list does not depend on which
  // thread is shown.
  const list = useRead(slug, async () => byBump(await readFeed(slug, 150, APP)), { version })
  const opened = useRead(thread, readThread, { version })

  // The posts on the screen, and none while a thread is still loading. The index is built from
  // these alone, so quotes and the number of posts per poster are counted within the open thread
  // or the list, not across the whole board.
  const posts = thread ? (opened.data ? inOrder(opened.data) : []) : (list.data ?? [])
  const index = indexOf(posts)
  // Adds to the latest number and not to the one from this render, so several waiting calls each
  // count.
  const readAgain = (ms: number) => later(ms, () => setVersion((now) => now + 1))

  const actions: PostActions = {
    // In the list, each post begins a thread, so quoting one opens that thread and the answer goes
    // there. Inside a thread the answer goes to the thread itself, whichever of its posts is
    // quoted.
    quote: (post) => {
      if (!thread) openThread(post.txid)
      const answered = thread ?? post.txid
      // The draft of the thread being answered, not writtenHere: when the quote comes from the
      // list, writtenHere still belongs to the board during this call.
      const there = draftIn(answered)
      const { comment } = there.now()
      // The quote gets a line of its own. With post 4821, "hi" becomes "hi", a line break,
      // ">>4821" and another line break; an empty comment, or one that already ends with a line
      // break, gets no extra one in front.
      there.change({ comment: `${comment}${comment && !comment.endsWith('\n') ? '\n' : ''}>>${numberOf(post)}\n` })
      setWritingIn(answered)
    },
    openThread: ({ txid }) => openThread(txid),
    preview: setPreview,
    // Works as a switch: a txid that is already in the list is taken out, another one is added at
    // the end.
    hide: (txid) => setHidden(hidden.includes(txid) ? hidden.filter((one) => one !== txid) : [...hidden, txid]),
    report: (post) =>
      work.run(async () => {
        // Waits for the dialog inside the work. Null and a reason of nothing but spaces both end
        // it here, with no report sent and no message.
        const reason = await props.askReason()
        if (!reason?.trim()) return
        await report(post.txid, reason.trim())
        tell({ tone: 'good', text: 'Reported.' })
      }),
    pin: self.moderates
      ? (post) =>
          work.run(async () => {
            // The message below goes by post.sticky as it was before this call, so a post that was
            // pinned is reported as unpinned.
            await pin(post)
            tell({ tone: 'good', text: post.sticky ? 'Unpinned.' : 'Pinned to the top of the board.' })
            readAgain(PINNED_MS)
          })
      : null,
    mark: setMarked,
  }

  // Hands over only the options of the given draft as what should carry on to the next one.
  // Posting and closing the box both end a draft this way.
  const empty = (sent: Draft) => writtenHere.done(sent, { options: sent.options })
  const post = () =>
    work.run(async () => {
      // A comment made of spaces counts as nothing, but a file or a piece is enough without words.
      if (!draft.comment.trim() && !draft.file && !draft.piece) return
      try {
        // Once a thread has been read, its own board comes before the slug, because a thread can
        // be opened under a slug that is only a guess, as Home does for posts without a board.
        await writePost(draft, { board: opened.data?.post.board ?? slug, thread }, identity, setStep)
      } finally {
        // Clears the progress after a failure as well. The error then leaves this function, so the
        // lines below are skipped: the box stays open and the draft is not emptied.
        setStep(null)
      }
      // If the user has changed the draft while the post was being sent, the box stays open.
      if (writtenHere.now() === draft) setWritingIn((now) => (now === place ? null : now))
      // Has to come after the comparison above, which needs the draft as it was before being
      // emptied.
      empty(draft)
      tell({ tone: 'good', text: 'Posted. It appears once the network has it.' })
      readAgain(SHOWN_MS)
    })

  // Draws a post in the list, in a thread and in the preview. The last argument normally follows
  // the open page, but the preview sets it to true so that a post looks the same there even over
  // the list.
  const drawn = (one: FeedPost, first: boolean, inThread = thread !== null) => (
    <Post
      key={one.txid}
      post={one}
      first={first}
      inThread={inThread}
      hidden={hidden.includes(one.txid)}
      index={index}
      marked={marked}
      actions={actions}
    />
  )
  // Undefined until the thread has been read.
  const first = opened.data?.post
  return (
    <>
      <Page label={`/${slug.toLowerCase()}/`}>
        {!thread && (
          <>
            <Banner />
            <AdSlot slot="chan-top" />
            <header className={styles.board}>
              <h2>
                /{slug.toLowerCase()}/ - {board.name || slug}
              </h2>
              {board.description && <p>{board.description}</p>}
            </header>
          </>
        )}
        <nav className={styles.links} aria-label="This board">
          {(['index', 'catalog'] as const).map((one) => (
            <button
              key={one}
              type="button"
              aria-current={(look === one && !thread) || undefined}
              onClick={() => {
                // Choosing a look also leaves the open thread, since the look applies to the list
                // only. For the same reason neither button is marked as current while a thread is
                // open.
                setLook(one)
                openThread(null)
              }}
            >
              {one === 'index' ? '[Index]' : '[Catalog]'}
            </button>
          ))}
          <button type="button" onClick={thread ? opened.again : list.again}>
            [Refresh]
          </button>
          {thread && (
            <button type="button" onClick={() => openThread(null)}>
              [Return]
            </button>
          )}
          <button type="button" onClick={props.onSettings}>
            [Settings]
          </button>
          {!board.owner && (
            <button type="button" onClick={props.onBuy}>
              [Buy it]
            </button>
          )}
          <button type="button" title="This board read straight from the chain" onClick={props.onChain}>
            [On chain]
          </button>
        </nav>
        {thread ? (
          <ReadView read={opened} loading="Loading…" empty="There is no such thread.">
            {(found) => inOrder(found).map((one, at) => drawn(one, at === 0))}
          </ReadView>
        ) : (
          <ReadView read={list} loading="Loading…" empty="Nothing here yet. Start a thread with a picture.">
            {(threads) =>
              look === 'catalog' ? (
                <Catalog posts={threads} open={({ txid }) => openThread(txid)} />
              ) : (
                threads.map((one) => drawn(one, true))
              )
            }
          </ReadView>
        )}
      </Page>
      {preview && <aside className={styles.preview}>{drawn(preview, false, true)}</aside>}
      {writingIn === place ? (
        <QuickReply
          title={thread && first ? `Reply to No.${numberOf(first)}` : `New thread on /${slug.toLowerCase()}/`}
          needsPicture={!thread}
          draft={draft}
          step={step}
          change={writtenHere.change}
          flags={self.flags}
          walletName={self.walletName}
          onPost={post}
          onLibrary={() => setLibrary(true)}
          onClose={() => {
            setWritingIn(null)
            empty(draft)
          }}
        />
      ) : (
        <Foot>
          <Button wide kind="main" onClick={() => setWritingIn(place)}>
            {thread ? '[Post a reply]' : '[Start a new thread]'}
          </Button>
        </Foot>
      )}
      {library && (
        <Library
          address={self.address}
          anon={identity.anon}
          onClose={() => setLibrary(false)}
          onPick={(piece) => {
            // A piece from the library takes the place of a chosen file, so that the draft does
            // not hold both.
            writtenHere.change({ piece, file: null })
            setLibrary(false)
          }}
        />
      )}
    </>
  )
}
