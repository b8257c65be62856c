// Hexrel: boards whose threads begin with a picture.
import { useState } from 'react'
import { flag, listOf, or, record, text } from '#common/shape.ts'
import { openOnChain } from '#people/sites/on-chain.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Dialog } from '#ui/dialogs/dialog.tsx'
import { AppTop, Page } from '#ui/frame/app-frame.tsx'
import { Told } from '#ui/frame/told.tsx'
import { useBoards } from '#ui/people/use-boards.ts'
import { useIdentity } from '#ui/people/use-people.ts'
import { useRead } from '#ui/use-read.ts'
import { useToldWork } from '#ui/use-work.ts'
import { Board, type Self } from './board.tsx'
import { Home } from './home.tsx'
import styles from './image-board.module.css'
import { readBoardAnswer } from './say.ts'
import { BuyBoard } from './writing/buy-board.tsx'
import { Settings } from './writing/settings.tsx'

/**
 * A flag without a name is kept with empty text in its place.
 */
const Earned = record({ earned: listOf(record({ code: text, name: or(text, '') })) })
/**
 * A right that is missing from the answer counts as not given.
 */
const Standing = record({ curator: or(flag, false), seat: or(flag, false) })

/** Reads the user's flags and rights. What can't be read counts as missing. */
async function readSelf(address: string): Promise<Omit<Self, 'walletName'>> {
  // The address becomes part of a path, so characters with a meaning there have to be escaped.
  const of = encodeURIComponent(address)
  // Both requests run at once, and each has its own catch. Without that, one failure would reject
  // the pair and lose the answer that did arrive.
  const [{ earned }, { curator, seat }] = await Promise.all([
    readBoardAnswer(`/flags/${of}`, Earned).catch(() => ({ earned: [] })),
    readBoardAnswer(`/admin/status/${of}`, Standing).catch(() => ({ curator: false, seat: false })),
  ])
  // Either of the two roles is enough to moderate.
  return { address, flags: earned, moderates: curator || seat }
}

/**
 * Holds where the user is, as two values: no slug means the home page, a slug alone means that
 * board, and a slug with a txid means a thread on it. The back button undoes one level at a time.
 * Dialogs and messages live here too, so they work over the home page and over a board alike.
 */
export default function ImageBoard({ walletName }: { walletName: string }) {
  const boards = useBoards()
  const known = useRead(useIdentity(), readSelf)
  const [slug, setSlug] = useState<string | null>(null)
  const [thread, setThread] = useState<string | null>(null)
  // Null means that the dialog is closed. Empty text means that it is open with no board named
  // yet, so the check below compares with null and does not test for truth.
  const [buying, setBuying] = useState<string | null>(null)
  const [settings, setSettings] = useState(false)
  // While a report is being written, this holds the function that takes its reason; null means
  // that no dialog is open.
  const [reporting, setReporting] = useState<((reason: string | null) => void) | null>(null)
  // Splits off the messages, which are drawn here, from the rest, which is passed to the board as
  // its way to run work.
  const { tell, news, ...work } = useToldWork()
  // The order matters: the defaults come first and what has been read replaces them. Before that,
  // known.data is undefined and spreading it adds nothing.
  const self: Self = { address: null, flags: [], moderates: false, ...known.data, walletName }
  // Empty until the boards have been read, so the bar at the top shows just the way home at first.
  const listed = boards.data ?? []

  // Sets both values together, so a thread of the previous board is not left open under the new
  // one. Called with a slug alone, it shows the board's list.
  const openBoard = (next: string | null, txid: string | null = null) => {
    setSlug(next)
    setThread(txid)
  }
  // The path names what is open: board OUT alone gives "/OUT", and a thread adds a slash and the
  // first eight characters of its txid.
  const onChain = () =>
    work.run(() => openOnChain('hexrel', 'Hexrel', `/${slug ?? 'FG'}${thread ? `/${thread.slice(0, 8)}` : ''}`))
  // Turns the dialog into a promise that the board can wait for. The function is wrapped in
  // another one because React calls a function given to a state setter and stores what it returns;
  // without the wrapping, the answer would run at once instead of being kept.
  const askReason = () =>
    new Promise<string | null>((resolve) =>
      setReporting(() => (reason: string | null) => {
        // Takes the dialog away before the waiting report goes on.
        setReporting(null)
        resolve(reason)
      }),
    )
  // A slug that is not in the list, or a list that has not arrived, still gives a board to show,
  // so a thread can open without waiting for the boards.
  const board = slug === null ? null : (listed.find((one) => one.slug === slug) ?? bare(slug))
  return (
    <>
      <AppTop
        title={slug ? `/${slug.toLowerCase()}/` : 'Hexrel'}
        {...(slug
          ? { onBack: () => (thread ? setThread(null) : openBoard(null)), back: thread ? 'the board' : 'every board' }
          : { mark: <img src="./brand/hexrel-icon.png" alt="" width={24} height={24} /> })}
      />
      <nav className={styles.boards} aria-label="Boards">
        [
        <button type="button" aria-current={slug === null || undefined} onClick={() => openBoard(null)}>
          home
        </button>
        {listed.map((one) => (
          <span key={one.slug}>
            {' / '}
            <button type="button" aria-current={one.slug === slug || undefined} onClick={() => openBoard(one.slug)}>
              {one.slug.toLowerCase()}
            </button>
          </span>
        ))}
        ]
      </nav>
      {board ? (
        <Board
          key={board.slug}
          board={board}
          thread={thread}
          self={self}
          work={work}
          tell={tell}
          onChain={onChain}
          askReason={askReason}
          openThread={setThread}
          onBuy={() => setBuying(board.slug)}
          onSettings={() => setSettings(true)}
        />
      ) : (
        <Page label="Home">
          <Home
            boards={boards}
            openBoard={openBoard}
            openThread={(txid, on) => openBoard(on, txid)}
            buy={setBuying}
            settings={() => setSettings(true)}
          />
        </Page>
      )}
      <Told {...news} />
      {settings && <Settings flags={self.flags} onClose={() => setSettings(false)} />}
      {buying !== null && (
        <BuyBoard
          slug={buying}
          onClose={() => setBuying(null)}
          onBought={(bought) => {
            // Only the dialog closes; the user stays on the page where they began the purchase.
            setBuying(null)
            tell({ tone: 'good', text: `/${bought.toLowerCase()}/ is yours.` })
          }}
        />
      )}
      {reporting && <Report answer={reporting} />}
    </>
  )
}

/** Makes up a board from its short name, for threads whose board is not on the list. */
const bare = (slug: string) => ({ slug, name: '', description: '', owner: null, private: false })

/**
 * Back and closing the dialog both answer with null, which ends the report. The main button is off
 * while the reason is blank.
 */
function Report({ answer }: { answer: (reason: string | null) => void }) {
  // Begins with a usable reason, so a report can be sent without typing.
  const [reason, setReason] = useState('rule violation')
  return (
    <Dialog
      title="Report this post"
      onClose={() => answer(null)}
      actions={
        <Buttons>
          <Button onClick={() => answer(null)}>Back</Button>
          <Button kind="main" disabled={!reason.trim()} onClick={() => answer(reason)}>
            Report it
          </Button>
        </Buttons>
      }
    >
      <Field focused label="Why?" maxLength={200} value={reason} onChange={setReason} />
    </Dialog>
  )
}
