/*
 * Lets a visitor browse the library by case or by search, and read a page in the same dialog.
 * `Library` holds the choice: while `subject` is set it shows `LibraryPage`, and otherwise the
 * cases with a `Shelf` of books. A book on the shelf and a link inside a page both set `subject`,
 * so reading moves from page to page without leaving the dialog. A page's text goes through
 * `libraryBlocks`, and each block is drawn by `TextBlock`.
 */
import { type CSSProperties, useState } from 'react'
import { hashUnit } from '#common/seeded.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { readInDravo } from '#people/sites/on-chain.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Search } from '#ui/controls/search.tsx'
import { startOf } from '#ui/lists/start-of.ts'
import { ErrorLine } from '#ui/notice.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useAction } from '#ui/use-action.ts'
import { useRead } from '#ui/use-read.ts'
import styles from './civic.module.css'
import type { CivicLinks } from './civic-dialog.tsx'
import { type Block, libraryBlocks, type Words } from './library-text.ts'
import { readLibraryPage, readShelf, type ShelfPage } from './reading.ts'

/**
 * The keys are sent to the library as the shelf, and the values are only the labels. A case is
 * named by its first letter: `d` stands for D–F, so there is no `e` or `f`.
 */
const CASES = {
  a: 'A',
  b: 'B',
  c: 'C',
  d: 'D–F',
  g: 'G–H',
  i: 'I–L',
  m: 'M–N',
  o: 'O–P',
  q: 'Q–R',
  s: 'S',
  t: 'T–U',
  v: 'V–Z',
}
/**
 * Counted after trimming, so one letter with spaces around it is still too short.
 */
const LEAST_SEARCHED = 2

/**
 * The case and the search live here, so they are still chosen on the way back from a page. Books
 * added with "More" are not kept, because `Shelf` leaves the screen while a page is open.
 */
export function Library({ leave }: CivicLinks) {
  const [shelf, setShelf] = useState('a')
  const [typed, setTyped] = useState('')
  const [query, setQuery] = useState('')
  const [subject, setSubject] = useState<string | null>(null)
  // This return has to stay below the `useState` calls, since React needs the same hooks on each
  // render. `onGo` replaces the subject and no history is kept, so "Back" leads to the shelves
  // even after several links.
  if (subject)
    return <LibraryPage subject={subject} onGo={setSubject} onBack={() => setSubject(null)} onLeave={leave} />
  // Emptying the field ends the search at once and brings back the chosen case. Other changes wait
  // for the form to be submitted.
  const type = (text: string) => {
    setTyped(text)
    if (!text) setQuery('')
  }
  return (
    <>
      <section>
        <form
          onSubmit={(event) => {
            event.preventDefault()
            // A text that is too short changes nothing, and the books of the last search or case
            // stay.
            if (typed.trim().length >= LEAST_SEARCHED) setQuery(typed.trim())
          }}
        >
          <Search label="Look something up in Dravo" value={typed} onChange={type} />
        </form>
        <fieldset aria-label="The cases" className={styles.cases}>
          {Object.entries(CASES).map(([key, name]) => (
            <button
              key={key}
              type="button"
              aria-pressed={!query && key === shelf}
              onClick={() => {
                // The search has to be cleared too, because `Shelf` ignores the case while there
                // is a query.
                type('')
                setShelf(key)
              }}
            >
              <span>{name}</span>
            </button>
          ))}
        </fieldset>
      </section>
      <Shelf key={`${shelf} ${query}`} shelf={shelf} query={query} onPick={setSubject} />
    </>
  )
}

/**
 * `Library` gives it a key made of the case and the query, so a new choice starts with fresh
 * state. Without that, books added with "More" in one case would show up under the next.
 */
function Shelf({ shelf, query, onPick }: { shelf: string; query: string; onPick: (subject: string) => void }) {
  // A query takes the place of the case, so a search covers no single shelf.
  const where = query ? { q: query } : { shelf }
  const first = useRead(where, () => readShelf(where, 0), { isEmpty: ({ pages }) => pages.length === 0 })
  // Holds everything loaded after the first answer, in one list. It is null until "More" has
  // succeeded once.
  const [further, setFurther] = useState<{ pages: readonly ShelfPage[]; more: boolean } | null>(null)
  const pages = [...(first.data?.pages ?? []), ...(further?.pages ?? [])]
  const more = useAction(async () => {
    // The offset is the number of books already shown. If the first answer had 50 and the next 40,
    // the third request starts at 90.
    const next = await readShelf(where, pages.length)
    // The books are added to the earlier ones, but `more` is replaced: the newest answer decides
    // whether the button stays. If the request fails, this line is not reached and the books on
    // screen remain.
    setFurther({ pages: [...(further?.pages ?? []), ...next.pages], more: next.more })
  })
  const found = query ? `found for “${query}”` : 'pages in this case'
  return (
    <section>
      <ReadView
        read={first}
        shape="rows"
        loading="Finding the books…"
        empty={query ? `Nothing on the shelves for “${query}”.` : 'This case is empty.'}
      >
        {({ total, more: isMore }) => (
          <>
            <small>{`${groupDigits(total)} ${found}`}</small>
            <ul className={styles.books}>
              {pages.map(({ subject, title }) => (
                <li key={subject}>
                  <button
                    type="button"
                    style={{ '--hue': Math.round(360 * hashUnit(subject, 'binding')) } as CSSProperties}
                    onClick={() => onPick(subject)}
                  >
                    {startOf(title)}
                  </button>
                </li>
              ))}
            </ul>
            <ErrorLine text={more.error} />
            {(further?.more ?? isMore) && (
              <Button busy={more.busy} onClick={more.run}>
                More
              </Button>
            )}
          </>
        )}
      </ReadView>
    </section>
  )
}

interface LibraryPageProps {
  readonly subject: string
  readonly onGo: (subject: string) => void
  readonly onBack: () => void
  readonly onLeave: () => void
}

function LibraryPage({ subject, onGo, onBack, onLeave }: LibraryPageProps) {
  const page = useRead(subject, readLibraryPage)
  // The dialog closes first, and the reading goes on without being awaited. The button appears
  // only once the page has been read.
  const openInDravo = () => {
    onLeave()
    void readInDravo(subject)
  }
  return (
    <section>
      <Buttons>
        <Button onClick={onBack}>Back to the shelves</Button>
        {page.data && <Button onClick={openInDravo}>Open it in Dravo</Button>}
      </Buttons>
      <ReadView read={page} loading="Taking it down off the shelf…" empty="This page is empty.">
        {({ title, text }) => (
          <article className={styles.leaf}>
            <h2>{title}</h2>
            {libraryBlocks(text).map((block, at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a page's blocks have no id, and never move.
              <TextBlock key={at} block={block} onGo={onGo} />
            ))}
            <small>From Dravo, the network's library</small>
          </article>
        )}
      </ReadView>
    </section>
  )
}

/**
 * Tells the kinds of block apart by the key they have. A page's title is an `h2`, so large
 * headings become `h3` and the others `h4`.
 */
function TextBlock({ block, onGo }: { block: Block; onGo: (subject: string) => void }) {
  if ('heading' in block) return block.large ? <h3>{block.heading}</h3> : <h4>{block.heading}</h4>
  // Plain strings are rendered as text, so any HTML in a page shows up as it was written. Links
  // become buttons, since they change the subject and have no address.
  const write = (words: Words) =>
    words.map((word, at) =>
      typeof word === 'string' ? (
        word
      ) : (
        // biome-ignore lint/suspicious/noArrayIndexKey: the same page may be linked twice in a line.
        <button key={at} type="button" onClick={() => onGo(word.page)}>
          {word.label}
        </button>
      ),
    )
  if ('paragraph' in block) return <p>{write(block.paragraph)}</p>
  // Only a list is left here, which TypeScript knows from the two returns above.
  return (
    <ul>
      {block.list.map((words, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a list's items have no id, and never move.
        <li key={at}>{write(words)}</li>
      ))}
    </ul>
  )
}
