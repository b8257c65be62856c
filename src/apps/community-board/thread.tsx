// One post with its comments.

import { type ReactNode, useState } from 'react'
import { hosts } from '#common/hosts.ts'
import { counted } from '#common/texts/numbers.ts'
import { partsOf, readThread } from '#people/feed/feed.ts'
import { postPictureUrl } from '#people/pictures/references.ts'
import { Button } from '#ui/controls/button.tsx'
import { Choices } from '#ui/controls/choices.tsx'
import { useDraft, writingAt } from '#ui/controls/draft.ts'
import { TextBox } from '#ui/controls/field.tsx'
import { Page } from '#ui/frame/app-frame.tsx'
import { Card } from '#ui/lists/card.tsx'
import { LongRows } from '#ui/lists/long-rows.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { KnownFace } from '#ui/people/known-face.tsx'
import { TipButton } from '#ui/people/tip-button.tsx'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import type { Work } from '#ui/use-work.ts'
import styles from './community-board.module.css'
import { ageOf, authorOf, branchesOf, type Comment, countIn, scoreOf } from './ranking.ts'
import { comment, type PostAs } from './say.ts'
import { Votes } from './votes.tsx'

/**
 * The keys are the values of PostAs, so a choice can be handed on as it is. The form for new posts
 * shows the same options.
 */
export const POST_AS = { you: 'as you', nobody: 'anonymously' } as const

const NOTHING = { text: '' }

interface ThreadProps {
  txid: string
  /**
   * A new number makes the thread be read again.
   */
  version: number
  walletName: string
  as: PostAs
  onAs: (as: PostAs) => void
  onBoard: (board: string) => void
  work: Work
  tell: (failure: unknown) => void
  /** Called with a message for the user when a comment was sent. The comment itself shows a few seconds later. */
  onWritten: (text: string) => void
}

/**
 * Reads the post with its replies, turns the replies into branches and shows both. The state of
 * writing is kept here and not in the boxes, so a single function sends answers to the post and to
 * comments alike, and a box can disappear without taking its text along.
 */
export function Thread(props: ThreadProps) {
  const { txid, version, walletName, as, onBoard, tell } = props
  const thread = useRead(txid, readThread, { version })
  // The txid of the comment being answered, or null while the box under the post is shown. It
  // picks both the draft and the place of the box, so one box at most is open.
  const [replyTo, setReplyTo] = useState<string | null>(null)
  /** The reply being written. There is one draft for the post, and one for each comment. */
  const draft = writingAt(`snivvit ${replyTo ?? txid}`, NOTHING)
  const written = useDraft(draft)
  const { text } = written

  // Sends the current text as an answer to "on". The steps after the await run only if sending
  // worked: after a failure, the draft and the open box stay as they are, and the user can try
  // again.
  const say = (on: string, board: string) =>
    props.work.run(async () => {
      const said = text.trim()
      // The save button is disabled for blank text as well. This check keeps an empty comment from
      // being sent if the function is called in another way.
      if (!said) return
      await comment(said, on, board, as)
      // Passes the draft as it was when the user pressed save, which is the text that was sent.
      draft.done(written)
      // The user may have opened another reply box while this comment was being sent. Close the
      // box only if it is still the one that the comment was written in; setting null outright
      // would close the other one.
      setReplyTo((now) => (now === replyTo ? null : now))
      props.onWritten(`Comment posted${as === 'nobody' ? ' anonymously' : ''}: it appears once the network has it.`)
    })

  return (
    <Page label="Post">
      <ReadView read={thread} loading="loading…" empty="nothing here yet">
        {(found) => {
          const { post } = found
          const { title, text: body } = partsOf(post.body)
          const picture = postPictureUrl(post.image)
          // Built anew on each render. The heading counts these branches and not the raw replies,
          // so its number leaves out comments that have no place in the tree.
          const branches = branchesOf(found)
          // A post without a board is treated as one on "FG", both in the link and in the comments
          // sent from here. The form for new posts starts with the same slug.
          const board = post.board ?? 'FG'
          // What the box under the post and the reply boxes have in common. Each adds its own
          // label and its own target for saving.
          const writing = {
            text,
            as,
            onAs: props.onAs,
            busy: props.work.busy,
            onText: (next: string) => draft.change({ text: next }),
            note: as === 'nobody' ? 'no name on it' : `as ${walletName || 'your wallet'}`,
          }
          return (
            <>
              <article className={styles.opened}>
                <Votes post={post} tell={tell} />
                <div>
                  <h2>{title}</h2>
                  <p className={styles.line}>
                    submitted {ageOf(post.ts)} by {authorOf(post)} to{' '}
                    <button type="button" className={styles.to} onClick={() => onBoard(board)}>
                      t/{board.toLowerCase()}
                    </button>
                    <TipButton post={post.txid} anon={post.anon} app="snivvit" label="tip" />
                  </p>
                </div>
              </article>
              {picture && (
                <button type="button" className={styles.picture} onClick={() => openExternalUrl(picture)}>
                  <StrangersPicture src={picture} alt="What the post shows" />
                </button>
              )}
              {body && <p className={styles.body}>{body}</p>}
              {replyTo === null && (
                <Writing {...writing} label="what are your thoughts?" onSave={() => say(post.txid, board)} />
              )}
              <h3 className="quiet">{counted(countIn(branches), 'comment')}</h3>
              <Branches
                comments={branches}
                replyTo={replyTo}
                onReply={setReplyTo}
                tell={tell}
                box={(on) => (
                  <Writing
                    {...writing}
                    focused
                    label="your reply"
                    onSave={() => say(on, board)}
                    onCancel={() => setReplyTo(null)}
                  />
                )}
              />
            </>
          )
        }}
      </ReadView>
    </Page>
  )
}

interface WritingProps {
  label: string
  text: string
  onText: (text: string) => void
  as: PostAs
  onAs: (as: PostAs) => void
  busy: boolean
  note: string
  focused?: boolean
  onSave: () => void
  /**
   * Without it, there is no cancel button. The box under the post leaves it out, since that box
   * has nothing to go back to.
   */
  onCancel?: () => void
}

/**
 * Holds no state of its own: the text and the choice of name come in as props, and each change
 * goes back up through onText and onAs.
 */
const Writing = ({ label, text, onText, as, onAs, busy, note, focused, onSave, onCancel }: WritingProps) => (
  <Card className={styles.writing}>
    <TextBox hideLabel label={label} placeholder={label} focused={focused} value={text} onChange={onText} />
    <div className={styles.send}>
      <Choices label="Post as" options={POST_AS} value={as} onChange={onAs} />
      <span>
        {onCancel && (
          <Button kind="quiet" onClick={onCancel}>
            cancel
          </Button>
        )}
        <Button busy={busy} disabled={!text.trim()} onClick={onSave}>
          save
        </Button>
      </span>
    </div>
    <small>{note}</small>
  </Card>
)

interface BranchesProps {
  comments: readonly Comment[]
  replyTo: string | null
  onReply: (txid: string | null) => void
  /**
   * Makes the reply box for the comment with this txid. Thread supplies it, so the branches need
   * to know nothing about drafts or sending.
   */
  box: (on: string) => ReactNode
  tell: (failure: unknown) => void
}

/**
 * Branches and Branch call each other, once for each level of the tree. The nesting ends because
 * branchesOf limits how deep kids can go. Everything except the comments is passed down unchanged,
 * so a reply button at any depth reaches the same state in Thread.
 */
const Branches = ({ comments, ...rest }: BranchesProps) => (
  <LongRows label="Comments" items={comments} className={styles.tree}>
    {(one) => <Branch key={one.txid} comment={one} {...rest} />}
  </LongRows>
)

function Branch({ comment: said, ...rest }: Omit<BranchesProps, 'comments'> & { comment: Comment }) {
  // Each comment keeps its own fold. Folding removes the comments nested in it from the page, so
  // they come back unfolded. A reply box in there goes too, but its draft lives in Thread.
  const [folded, fold] = useState(false)
  // Either "[anon]" or a name with "u/" in front. The picture of the author takes the name without
  // these two characters.
  const name = authorOf(said)
  const picture = postPictureUrl(said.image)
  const { txid, kids } = said
  return (
    <li>
      <KnownFace address={said.author_addr} name={said.anon ? 'Anon' : name.slice(2)} size={24} />
      <header>
        <b>{name}</b>
        <small>
          {counted(scoreOf(said), 'point')} · {ageOf(said.ts)}
          {folded && ` · ${1 + kids.length} hidden`}
        </small>
        <button
          type="button"
          className={styles.fold}
          aria-label={folded ? 'Unfold' : 'Fold'}
          aria-expanded={!folded}
          onClick={() => fold(!folded)}
        >
          {folded ? '[+]' : '[–]'}
        </button>
      </header>
      {!folded && (
        <>
          {picture && <StrangersPicture className={styles.shown} src={picture} alt="" loading="lazy" />}
          <p className={styles.body}>{said.body}</p>
          <p className={styles.line}>
            <button type="button" onClick={() => rest.onReply(txid)}>
              reply
            </button>
            <button type="button" onClick={() => openExternalUrl(`${hosts.explorerPages}/tx/${txid}`)}>
              permalink
            </button>
            <Votes small post={said} tell={rest.tell} />
          </p>
          {rest.replyTo === txid && rest.box(txid)}
          {kids.length > 0 && <Branches comments={kids} {...rest} />}
        </>
      )}
    </li>
  )
}
