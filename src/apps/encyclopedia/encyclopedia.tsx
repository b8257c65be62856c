// Dravo: an encyclopedia that anyone writes, with every version and every link kept on chain.
import { useEffect, useRef, useState } from 'react'
import { later } from '#common/clock.ts'
import type { At } from '#common/open-app.ts'
import { counted } from '#common/texts/numbers.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import { calledAt } from '#people/called-at.ts'
import { openOnChain } from '#people/sites/on-chain.ts'
import { AdSlot } from '#ui/ads/ad-slot.tsx'
import { Button } from '#ui/controls/button.tsx'
import { useDraft, writingAt } from '#ui/controls/draft.ts'
import { Pill } from '#ui/controls/pill.tsx'
import { Search } from '#ui/controls/search.tsx'
import { AppTop, Page } from '#ui/frame/app-frame.tsx'
import { Columns } from '#ui/frame/columns.tsx'
import { Tabs } from '#ui/frame/tabs.tsx'
import { Told } from '#ui/frame/told.tsx'
import { Icon } from '#ui/icon.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import { startOf } from '#ui/lists/start-of.ts'
import { useCalledNames } from '#ui/people/use-people.ts'
import { ReadView } from '#ui/read-view.tsx'
import { useAt } from '#ui/use-at.ts'
import { type Read, useRead } from '#ui/use-read.ts'
import { useSteady } from '#ui/use-steady.ts'
import { type News, useToldWork } from '#ui/use-work.ts'
import { type Draft, Editor } from './editing/editor.tsx'
import { LinkRow } from './editing/link-row.tsx'
import styles from './encyclopedia.module.css'
import { LinkMap, VersionsMap } from './maps/maps.tsx'
import { Article } from './markup/article.tsx'
import { subjectSlug } from './markup/parse.ts'
import { readLists, readPage, type Version, type WikiPage, waitForVersion, writeVersion } from './pages.ts'
import { authorOf, dateOf, OldVersion, Timeline } from './versions.tsx'

/**
 * The wait, in milliseconds, between the message that a link was written and reading the page and
 * the lists again.
 */
const SHOWN_MS = 4000
/**
 * The shown page counts too, so this leaves up to 30 pages to go back to.
 */
const BACK_MAX = 31
/**
 * The Talk tab in Head is not a mode; it only shows a message.
 */
type Mode = 'read' | 'edit' | 'history'

/**
 * Turns "long-outage" into "long outage". Capitals cannot be recovered from a slug, so this is the
 * name for when no title is known.
 */
const nameOf = (subject: string): string => subject.replaceAll('-', ' ')
/**
 * What the editor starts from if no draft has been begun. A page nobody has written has no
 * `current` and gets its name as the title and an empty body; an empty title falls back to the
 * name as well.
 */
const draftOf = ({ current, subject, body }: WikiPage): Draft => ({
  title: current?.title || nameOf(subject),
  body: body ?? '',
})

/**
 * A null draft means nothing has been begun, which differs from a draft whose body was emptied.
 * Writing this value back is also how Cancel discards a draft.
 */
const NOTHING: { draft: Draft | null } = { draft: null }

/**
 * The last entry of `visited` is the page on show, and an empty list means the Library. `open` and
 * `show` move between pages, `mode` and `viewed` say how the page is shown, and `publish` writes a
 * version and bridges the time until the network has it.
 */
export default function Encyclopedia({ at, walletName }: { at?: At | null; walletName: string }) {
  useCalledNames()
  const [visited, setVisited] = useState<readonly string[]>([])
  // Counts readings and has nothing to do with an article's versions. Both the lists and the page
  // are read with it, so `readAgain` refreshes the two together.
  const [version, setVersion] = useState(0)
  const [mode, setMode] = useState<Mode>('read')
  // The old version being looked at, or null for the present text. It also becomes the parent of a
  // version published while it is set.
  const [viewed, setViewed] = useState<Version | null>(null)
  // The version last published from here, kept until the network returns it. Until then its text
  // and title stand in for those of the page with the same subject.
  const [written, setWritten] = useState<{ txid: string; subject: string; draft: Draft } | null>(null)
  const { tell, news, ...work } = useToldWork()
  const lists = useRead('lists', readLists, { version })
  const subject = visited.at(-1) ?? null
  /**
   * The text that the user is writing for this page. Each page has a draft of its own, which is kept until it is
   * published or discarded.
   */
  const writing = writingAt(`dravo ${subject}`, NOTHING)
  const begun = useDraft(writing)
  const { draft } = begun
  const page = useRead(subject, readPage, { version })
  // One signal serves every wait for a published version; leaving the app aborts it through the
  // effect below. React keeps the controller from the first render only.
  const waiting = useRef(new AbortController())
  useEffect(() => () => waiting.current.abort(), [])

  const pages = lists.data?.written ?? []
  // A set, so that the article, the old version and the map of links can look up each link without
  // searching the list.
  const writtenPages = new Set(pages.map((one) => one.subject))
  // Runs from a timer and from a promise, long after the render that made it, so it counts on from
  // the present number and not from the one it saw then.
  const readAgain = () => setVersion((now) => now + 1)

  // Takes the whole list of visited pages, so it serves for going forward and back. An old version
  // and a message belong to the page being left and are cleared; the drafts are not touched, since
  // each is kept under its own page.
  const show = (next: readonly string[], then: Mode = 'read') => {
    setVisited(next)
    setMode(then)
    setViewed(null)
    tell(null)
  }
  const open = (typed: string, then: Mode = 'read') => {
    const slug = subjectSlug(typed)
    // Text that leaves no slug opens nothing.
    if (!slug) return
    // Opening the page already on show changes only the mode. Without this the page would be in
    // the list twice, and Back would seem to do nothing.
    if (slug === subject) return then === 'edit' ? setMode('edit') : setMode('read')
    // Keeps the newest entries: with 31 pages visited, the next one makes 32 and the oldest drops
    // out.
    show([...visited, slug].slice(-BACK_MAX), then)
  }
  /** Opens the page that another app or a site has asked for: "/kiln" for reading, "kiln" for writing. */
  useAt(at, (place) => open(place, place.startsWith('/') ? 'read' : 'edit'))

  // This is called once the write is over, and by then the user may have gone elsewhere. It has to
  // see the subject of that moment, not that of the render in which Publish was pressed.
  const calls = useSteady({
    /** Leaves the editor, unless the user has moved on to another page or begun a new draft. */
    endWriting: (of: string) => {
      if (subject !== of || writing.now().draft) return
      setMode('read')
      setViewed(null)
    },
  })
  const publish = (of: WikiPage, said: Draft) =>
    work.run(async () => {
      // An old version that is open comes before the newest one, so publishing then makes a fork
      // in the history. In a history 1, 2, 4 with 2 open, the new version follows 2 and not 4. The
      // first version of a page has null.
      const parent = viewed?.txid ?? of.current?.txid ?? null
      // Everything below needs the txid, so a write that fails leaves the draft and the editor as
      // they were.
      const txid = await writeVersion({ subject: of.subject, ...said, parent, edges: of.edges })
      // Has to come before `endWriting`, which stays in the editor as long as the page still has a
      // draft.
      writing.done(begun)
      calls.endWriting(of.subject)
      setWritten({ txid, subject: of.subject, draft: said })
      const text = `Written (${txid.slice(0, 10)}…). Yours is shown now; it joins the timeline when the network has it.`
      tell({ tone: 'good', text })
      // Not awaited, so `work` can finish while this wait goes on in the background.
      void waitForVersion(of.subject, txid, waiting.current.signal).then((isThere) => {
        // If the version did not turn up, the text written here stays on show and nothing is read
        // again.
        if (!isThere) return
        // A later version may have been published during the wait. Only the entry with this txid
        // is removed, so the newer text does not vanish from the screen.
        setWritten((last) => (last?.txid === txid ? null : last))
        readAgain()
      })
    })

  return (
    <>
      <AppTop
        title={subject ? nameOf(subject) : 'Dravo'}
        {...(subject && {
          // From the editor this goes back to the page and keeps the draft. Otherwise it drops the
          // last visited page; if that was the only one, the list is empty and the Library shows.
          // With no subject, the spread adds nothing and there is no way back to offer.
          onBack: () => (mode === 'edit' ? setMode('read') : show(visited.slice(0, -1))),
          back: mode === 'edit' ? 'the page' : 'Back',
        })}
      />
      <Columns
        here={subject ? 'middle' : 'side'}
        side={
          <Page label="Pages">
            <AdSlot slot="dravo-side" style="square" />
            <Finder lists={lists} shown={subject} open={open} />
          </Page>
        }
        middle={
          subject ? (
            <ReadView read={page} loading="Reading the page…" empty="">
              {(found) => {
                // The text just published here counts only for its own page; any other page shows
                // what the network returned.
                const own = written?.subject === found.subject ? written.draft : null
                // Only the body is replaced, in a copy. `current`, the history and the edges are
                // still those from the network, which is why Head gets the new title separately.
                const shown: WikiPage = own ? { ...found, body: own.body } : found
                const said = draft ?? draftOf(shown)
                if (mode === 'edit') {
                  // An edit is merged into the draft as the store has it now, so two edits before
                  // the next render don't undo each other. The first edit starts from `said`,
                  // which is the moment a draft comes into being; merely opening the editor
                  // creates none.
                  return (
                    <Editor
                      draft={said}
                      change={(fields) => writing.change({ draft: { ...(writing.now().draft ?? said), ...fields } })}
                      subject={found.subject}
                      written={pages}
                      isFirst={found.current === null}
                      walletName={walletName}
                      busy={work.busy}
                      onPublish={() => publish(found, said)}
                      onCancel={() => {
                        // Cancel throws the draft away, unlike the back button above, which leaves
                        // the editor and keeps it.
                        writing.change(NOTHING)
                        setMode('read')
                      }}
                    />
                  )
                }
                // An open old version takes the place of the article in either mode. In 'history'
                // with none open there is no article, and the timeline, the maps and the form for
                // links follow the head directly.
                return (
                  <Page label={nameOf(found.subject)}>
                    <Head
                      page={shown}
                      title={own?.title}
                      owner={lists.data?.owners.get(found.subject)}
                      mode={mode}
                      setMode={setMode}
                      tell={tell}
                      isBegun={draft !== null}
                      onChain={() => work.run(() => openOnChain('dravo', 'Dravo', `/page/${found.subject}`))}
                    />
                    {viewed ? (
                      <OldVersion
                        page={shown}
                        version={viewed}
                        written={writtenPages}
                        onOpen={open}
                        onBack={() => setViewed(null)}
                      />
                    ) : mode === 'history' ? null : shown.body ? (
                      <Article text={shown.body} written={writtenPages} onOpen={open} />
                    ) : (
                      <p className={styles.quiet}>
                        Nobody has written this page. Links point at it, so it exists (that's what a found page is).
                        Write it and it's yours to title.
                      </p>
                    )}
                    {mode === 'history' && (
                      <>
                        <Timeline page={shown} viewed={viewed} onView={setViewed} />
                        <Connections page={shown} written={writtenPages} onView={setViewed} onOpen={open} />
                        <LinkRow
                          subject={found.subject}
                          work={work}
                          onLinked={(text) => {
                            tell({ tone: 'good', text })
                            // Refreshes the lists along with the page, so a target that nobody has
                            // written can turn up among the found pages.
                            later(SHOWN_MS, readAgain)
                          }}
                        />
                      </>
                    )}
                  </Page>
                )
              }}
            </ReadView>
          ) : (
            <Page label="The Library">
              <h2>The Library</h2>
              <p className={styles.quiet}>
                Every page is a subject anyone can write. Every edit is kept. Every link is a path. Type a subject to
                find it, or to start it.
              </p>
              <Pill onClick={() => work.run(() => openOnChain('dravo', 'Dravo'))}>
                On chain <Icon name="chain" size={16} />
              </Pill>
            </Page>
          )
        }
      />
      <Told {...news} />
    </>
  )
}

interface FinderProps {
  /**
   * Derived from `readLists`, so a change to what that returns reaches Finder through the type
   * checker.
   */
  lists: Read<Awaited<ReturnType<typeof readLists>>>
  shown: string | null
  open: (subject: string) => void
}

/** Finds a page, or starts one. */
function Finder({ lists, shown, open }: FinderProps) {
  const [typed, setTyped] = useState('')
  // The typed text is used in two ways: as it stands, it filters subject and title together, so
  // "oil l" finds the page oil-lamp by its title "oil lamp"; as a slug, it names the page to
  // start. The start button is hidden only if a written page has exactly that slug, so it can also
  // appear while the lists are still being read.
  const search = typed.trim().toLowerCase()
  const slug = subjectSlug(typed)
  return (
    <>
      <form
        className={styles.find}
        onSubmit={(event) => {
          event.preventDefault()
          // Opens the subject as typed, even if the rows below show other pages that match.
          open(typed)
        }}
      >
        <Search label="find or start a page" value={typed} onChange={setTyped} />
      </form>
      {slug && !lists.data?.written.some(({ subject }) => subject === slug) && (
        <Button onClick={() => open(typed)}>Start “{slug}”</Button>
      )}
      <ReadView read={lists} shape="rows" loading="Reading the pages…" empty="">
        {({ written, found }) => (
          <>
            <Rows label="Written pages">
              {written
                .filter(({ subject, title }) => `${subject} ${title}`.toLowerCase().includes(search))
                .slice(0, 40)
                .map(({ subject, title }) => (
                  <Row
                    key={subject}
                    current={subject === shown}
                    title={title || subject}
                    line={subject}
                    onPress={() => open(subject)}
                  />
                ))}
            </Rows>
            {found.length > 0 && (
              <>
                <h3 className={styles.quiet}>Found pages: linked to, not yet written</h3>
                <Rows label="Found pages">
                  {found.slice(0, 20).map(({ subject, edges }) => (
                    <Row
                      key={subject}
                      title={<span className={styles.door}>{startOf(subject)}</span>}
                      line={`${counted(edges, 'link')} · unclaimed`}
                      onPress={() => open(subject)}
                    />
                  ))}
                </Rows>
              </>
            )}
          </>
        )}
      </ReadView>
    </>
  )
}

interface HeadProps {
  page: WikiPage
  /**
   * The title of a version just published from here, undefined in all other cases. Head also takes
   * its presence as the sign that the network does not show that version yet.
   */
  title: string | undefined
  /**
   * Null and undefined are treated alike: no owner is named.
   */
  owner: string | null | undefined
  /** Whether the user has begun to write on the page and not published it yet. */
  isBegun: boolean
  mode: Mode
  setMode: (mode: Mode) => void
  tell: (news: News) => void
  onChain: () => void
}

function Head({ page, title, owner, isBegun, mode, setMode, tell, onChain }: HeadProps) {
  const { current, history, subject, network } = page
  // Whether the user has just written this page, and the network does not show it yet.
  const isNew = title !== undefined
  // The new version is tested first because `current` may still hold the one before it, whose
  // count, author and date would be out of date.
  const facts = isNew
    ? 'written just now'
    : current
      ? `${counted(history.length, 'version')} · last by ${authorOf(current, network)} ${dateOf(current.ts)}`
      : 'not written yet'
  return (
    <header className={styles.entry}>
      <Tabs<'read' | 'talk' | 'history'>
        small
        label="This page"
        options={{ read: 'Article', talk: 'Talk', history: 'View history' }}
        value={mode === 'history' ? 'history' : 'read'}
        onChange={(next) => {
          // "talk" ends in the message below and leaves `mode` alone. The tabs take their value
          // from `mode`, so the one chosen before stays marked.
          if (next !== 'talk') return setMode(next === 'history' ? 'history' : 'read')
          tell({ tone: 'good', text: 'Talk pages are next: a page beside the page, for arguing about it.' })
        }}
      />
      <small>From Dravo, the encyclopedia on chain</small>
      <h2>{title || current?.title || nameOf(subject)}</h2>
      <small>
        {subject} · {facts}
        {owner && ` · owned by ${calledAt(owner) ?? shortMiddle(owner, 6, 4)}`}
      </small>
      <p>
        <Pill onClick={() => setMode('edit')}>
          <Icon name="edit" size={16} /> {isBegun ? 'Keep writing' : current || isNew ? 'Edit' : 'Write it'}
        </Pill>
        {current && (
          <Pill title="This page read straight from the chain" onClick={onChain}>
            On chain <Icon name="chain" size={16} />
          </Pill>
        )}
      </p>
    </header>
  )
}

interface ConnectionsProps {
  page: WikiPage
  written: ReadonlySet<string>
  /**
   * Picking a version on the map sets the same `viewed` as picking it in the timeline, so both
   * open the old version in the same place.
   */
  onView: (version: Version) => void
  onOpen: (subject: string) => void
}

function Connections({ page, written, onView, onOpen }: ConnectionsProps) {
  // Kept only while the history is open: leaving it unmounts this part, and the next visit starts
  // with the map of versions. The button is named after the map it switches to, not the one on
  // show.
  const [map, setMap] = useState<'versions' | 'links'>('versions')
  return (
    <section className={styles.connections}>
      <header>
        <h2>Connections</h2>
        <Pill onClick={() => setMap(map === 'versions' ? 'links' : 'versions')}>
          {map === 'versions' ? 'Links' : 'Versions'}
        </Pill>
      </header>
      <div>
        {map === 'versions' ? (
          <VersionsMap page={page} onView={onView} />
        ) : (
          <LinkMap page={page} written={written} onOpen={onOpen} />
        )}
      </div>
    </section>
  )
}
