// Brakewood: boards with threads, and comments that branch.
import { useState } from 'react'
import { later } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import { openOnChain } from '#people/sites/on-chain.ts'
import { Button, IconButton } from '#ui/controls/button.tsx'
import { useDraft, writingAt } from '#ui/controls/draft.ts'
import { AppTop, Foot } from '#ui/frame/app-frame.tsx'
import { Columns } from '#ui/frame/columns.tsx'
import { Told } from '#ui/frame/told.tsx'
import { Icon } from '#ui/icon.tsx'
import { useBoards } from '#ui/people/use-boards.ts'
import { useCalledNames } from '#ui/people/use-people.ts'
import { useToldWork } from '#ui/use-work.ts'
import { Front } from './front.tsx'
import type { Sort } from './ranking.ts'
import type { PostAs } from './say.ts'
import { Submit } from './submit.tsx'
import { Thread } from './thread.tsx'

/** How long the network takes to list a new post. */
const SHOWN_MS = 4000
const YOU: { as: PostAs } = { as: 'you' }

/**
 * Three states choose the page: `submitting` goes before `thread`, and `board` picks the list.
 * With no thread open, the middle column holds the form for a new post.
 */
export default function CommunityBoard({ walletName }: { walletName: string }) {
  useCalledNames()
  const boards = useBoards()
  const [board, setBoard] = useState<string | null>(null)
  const [thread, setThread] = useState<string | null>(null)
  const [submitting, setSubmitting] = useState(false)
  const [sort, setSort] = useState<Sort>('hot')
  /**
   * Whether to post with a name or anonymously. Kept when the window closes, like unsent texts, so that an anonymous
   * text is not sent with a name later.
   */
  const naming = writingAt('snivvit as', YOU)
  const { as } = useDraft(naming)
  const setAs = (next: PostAs) => naming.change({ as: next })
  // Goes up some time after something was written, which tells the list and the open thread to
  // read again.
  const [version, setVersion] = useState(0)
  // The thread, the form and the chain button share this `work`, and what it tells appears in the
  // one `Told` at the bottom.
  const { tell: setNews, news, ...work } = useToldWork()
  const tell = (failure: unknown) => setNews({ tone: 'bad', text: messageOf(failure) })
  // Opens the most exact place: the thread by the first 16 characters of its id, else the board,
  // else no path at all.
  const onChain = () =>
    work.run(() =>
      openOnChain('brakewood', 'Brakewood', thread ? `/c/${thread.slice(0, 16)}` : board ? `/t/${board}` : undefined),
    )

  // Choosing a board also leaves the thread and the form, which would otherwise stay in the middle
  // column.
  const show = (slug: string | null) => {
    setBoard(slug)
    setThread(null)
    setSubmitting(false)
  }
  const written = (text: string) => {
    setNews({ tone: 'good', text })
    // The news shows at once, but reading again has to wait until the network lists the post.
    // Counting up from `now` keeps two posts within four seconds from setting the same number.
    later(SHOWN_MS, () => setVersion((now) => now + 1))
  }
  // Closes the form before the thread, so a user who began a post from a thread returns to it.
  // Without a page to leave, this is undefined, and the top bar shows the logo. It also alters the
  // `version` of `Front` when the user goes or returns.
  const back = submitting ? () => setSubmitting(false) : thread ? () => setThread(null) : undefined
  const name = board ? `t/${board.toLowerCase()}` : 'Brakewood'
  const listed = boards.data ?? []
  return (
    <>
      <AppTop
        title={submitting ? 'Submit a post' : name}
        {...(back
          ? { onBack: back, back: 'the posts' }
          : { mark: <img src="./brand/brakewood-icon.png" alt="" width={24} height={24} /> })}
        tools={
          <IconButton label="Brakewood read straight from the chain" onClick={onChain}>
            <Icon name="chain" size={20} />
          </IconButton>
        }
      />
      <Columns
        here={back ? 'middle' : 'side'}
        side={
          <>
            <Front
              boards={boards}
              board={board}
              sort={sort}
              tell={tell}
              version={`${version} ${back ? 'away' : 'here'}`}
              onBoard={show}
              onSort={setSort}
              open={({ txid }) => {
                // The form goes before the thread, so without this a chosen post would stay hidden
                // behind it.
                setSubmitting(false)
                setThread(txid)
              }}
            />
            <Foot>
              <Button wide kind="main" icon={<Icon name="add" size={18} />} onClick={() => setSubmitting(true)}>
                submit a post
              </Button>
            </Foot>
          </>
        }
        middle={
          thread && !submitting ? (
            <Thread
              key={thread}
              txid={thread}
              version={version}
              walletName={walletName}
              as={as}
              work={work}
              tell={tell}
              onAs={setAs}
              onBoard={show}
              onWritten={written}
            />
          ) : (
            <Submit
              boards={listed}
              board={board}
              walletName={walletName}
              as={as}
              work={work}
              onAs={setAs}
              onWritten={(text) => {
                setSubmitting(false)
                written(text)
              }}
            />
          )
        }
      />
      <Told {...news} />
    </>
  )
}
