import { type FormEvent, useState } from 'react'
import { formatBsv } from '#common/texts/money.ts'
import { buyBoard } from '#people/boards/buy-board.ts'
import { Button } from '#ui/controls/button.tsx'
import { useDraft, writingAt } from '#ui/controls/draft.ts'
import { Field } from '#ui/controls/field.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { Details } from '#ui/lists/details.tsx'
import { Price } from '#ui/money/price.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useIsShown } from '#ui/use-is-shown.ts'
import { useRead } from '#ui/use-read.ts'
import type { PaneProps } from './handle-pane.tsx'
import { type Board, readBoards } from './name-reads.ts'
import styles from './names.module.css'

const NEW = { slug: '', name: '', description: '' }

const holder = ({ owner }: Board, address: string): string =>
  owner === null ? 'unclaimed' : owner === address ? 'yours' : 'taken'

interface Offer {
  slug: string
  satoshis: number
  warning: string
  answer: (yes: boolean) => void
}

export function BoardsPane({ address, version, work }: PaneProps) {
  const draft = writingAt('names board', NEW)
  const { change } = draft
  const form = useDraft(draft)
  const [offer, setOffer] = useState<Offer | null>(null)
  const isShown = useIsShown()
  const boards = useRead('boards', (_, signal) => readBoards(signal), { version })

  /** Shows the price and resolves to the user's answer. Resolves to false if they have left the form. */
  const agree = async (slug: string, satoshis: number, warning: string): Promise<boolean> =>
    isShown() &&
    new Promise((resolve) =>
      setOffer({
        slug,
        satoshis,
        warning,
        answer: (yes) => {
          setOffer(null)
          resolve(yes)
        },
      }),
    )
  const buy = (event: FormEvent) => {
    event.preventDefault()
    const slug = form.slug.toUpperCase()
    if (!/^[A-Z0-9]{1,8}$/.test(slug) || !form.name.trim()) return work.say('A board needs a short slug and a name.')
    void work.run('board', async () => {
      if (!(await buyBoard(address, { ...form, slug }, (...price) => agree(slug, ...price)))) return null
      draft.done(form)
      return `/${slug.toLowerCase()}/ is yours.`
    })
  }
  return (
    <div className={styles.pane}>
      <h2>Boards</h2>
      <Details>
        <p>
          A board is a coin struck with its slug. Whoever holds it moderates it and can sell it. $5, or $10, $25 and
          $100 for three, two and one letters, paid from this wallet in BSV.
        </p>
      </Details>
      <ReadView read={boards} empty="There are no boards yet.">
        {(list) => (
          <ul className={styles.list}>
            {list.map((board) => (
              <li key={board.slug}>
                <b>/{board.slug.toLowerCase()}/</b> <span>{board.name}</span>
                <small>{holder(board, address)}</small>
              </li>
            ))}
          </ul>
        )}
      </ReadView>
      <form className={styles.card} onSubmit={buy}>
        <h3>Buy one</h3>
        <Field
          label="Slug"
          mono
          maxLength={8}
          placeholder="slug"
          hint="Its short name, like /tea/: up to 8 letters and digits."
          value={form.slug}
          onChange={(value) => change({ slug: value.replace(/[^a-z0-9]/gi, '') })}
        />
        <Field label="Name" placeholder="what it is" value={form.name} onChange={(name) => change({ name })} />
        <Field
          label="Description"
          placeholder="one line about it (optional)"
          value={form.description}
          onChange={(description) => change({ description })}
        />
        <Button
          type="submit"
          kind="main"
          busy={work.running === 'board'}
          disabled={(work.running !== null && work.running !== 'board') || !form.slug || !form.name.trim()}
        >
          Buy
        </Button>
      </form>
      {offer && (
        <Ask
          question={`Buy /${offer.slug.toLowerCase()}/?`}
          yes={`Pay ${formatBsv(offer.satoshis)} BSV`}
          onYes={() => offer.answer(true)}
          onClose={() => offer.answer(false)}
          line={
            <p>
              The board costs{' '}
              <b>
                <Price sats={offer.satoshis} />
              </b>
              , paid from this wallet. {offer.warning}
            </p>
          }
        />
      )}
    </div>
  )
}
