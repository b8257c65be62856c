import { counted } from '#common/texts/numbers.ts'
import type { Board } from '#people/feed/feed.ts'
import { AdSlot } from '#ui/ads/ad-slot.tsx'
import { Button } from '#ui/controls/button.tsx'
import { Choices } from '#ui/controls/choices.tsx'
import { useDraft, writingAt } from '#ui/controls/draft.ts'
import { Field, Select, TextBox } from '#ui/controls/field.tsx'
import { FileButton } from '#ui/controls/file-button.tsx'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import type { Work } from '#ui/use-work.ts'
import styles from './community-board.module.css'
import { type PostAs, type Submission, submit } from './say.ts'
import { POST_AS } from './thread.tsx'

interface SubmitProps {
  boards: readonly Board[]
  board: string | null
  walletName: string
  as: PostAs
  onAs: (as: PostAs) => void
  work: Work
  onWritten: (text: string) => void
}

const EMPTY: Submission = { title: '', text: '', file: null, board: 'FG' }

/** The form for a new post on the open board. If no board is open, the user chooses one. */
export function Submit({ boards, board, walletName, as, onAs, work, onWritten }: SubmitProps) {
  const draft = writingAt('snivvit post', EMPTY)
  const { change } = draft
  const form = useDraft(draft)
  const open = boards.find(({ slug }) => slug === board)
  // Used if no board is open: the remembered board, or the first one if that board is no longer on the list.
  const chosen = boards.find(({ slug }) => slug === form.board) ?? boards[0]
  const to = board ?? chosen?.slug ?? form.board
  const send = () =>
    work.run(async () => {
      await submit({ ...form, board: to }, as)
      draft.done(form, { board: form.board })
      onWritten(`Posted${as === 'nobody' ? ' anonymously' : ''}. It appears once the network has it.`)
    })
  return (
    <>
      <Page column label="Submit a post">
        {board && <h2 className={styles.head}>t/{board.toLowerCase()}</h2>}
        {open?.description && <p className={styles.line}>{open.description}</p>}
        {!board && (
          <Select
            label="board"
            options={boards.map(({ slug }) => [slug, `t/${slug.toLowerCase()}`])}
            value={to}
            onChange={(slug) => change({ board: slug })}
          />
        )}
        <Field label="title" value={form.title} onChange={(title) => change({ title })} />
        <TextBox label="text (optional)" rows={4} value={form.text} onChange={(text) => change({ text })} />
        <FileButton small accept="image/*" className={styles.file} onFile={(file) => change({ file })}>
          {form.file ? form.file.name.slice(0, 22) : 'add a picture'}
        </FileButton>
        <Choices label="Post as" options={POST_AS} value={as} onChange={onAs} />
        {/* Keep the ad at the very end. It may load late, and must not move a button away from under the finger. */}
        <AdSlot slot="snivvit-side" style="square" />
      </Page>
      <Foot
        help={`${counted(boards.length, 'board')} · ${as === 'nobody' ? 'posting anonymously' : `posting as ${walletName || 'your wallet'}`}`}
      >
        <Button wide kind="main" busy={work.busy} disabled={!form.title.trim()} onClick={send}>
          submit
        </Button>
      </Foot>
    </>
  )
}
