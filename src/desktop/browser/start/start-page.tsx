/*
 * Draws the content of a new tab around one text field at its foot. With fewer than two characters
 * typed it shows bookmarks, featured sites, apps and names; from two on it shows matching apps and
 * pages that are already known here. Pressing an entry calls one of the callbacks, which do the
 * opening. Submitted text goes to `onGo`, and an answer of false turns into an error line above
 * the field.
 */
import { type FormEvent, useState } from 'react'
import type { AppEntry } from '#apps/app.ts'
import { siteShortLabel } from '#common/addresses/site-labels.ts'
import { picUrl } from '#people/pictures/references.ts'
import type { FeaturedSite } from '#people/sites/featured-sites.ts'
import type { NetworkName } from '#people/sites/network-names.ts'
import { IconButton } from '#ui/controls/button.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import { Icon } from '#ui/icon.tsx'
import { AppGlyph } from '#ui/icons/app-glyph.tsx'
import { hasAppPage } from '#ui/icons/app-pages.ts'
import { useFeaturedApps } from '#ui/icons/featured-apps.ts'
import { Row, Rows } from '#ui/lists/row.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import { useAction } from '#ui/use-action.ts'
import { useDesk } from '../../home/desk.ts'
import { SiteSign } from './site-sign.tsx'
import styles from './start.module.css'
import { StartMarks } from './start-marks.tsx'
import { useBook } from './use-book.ts'

interface StartPageProps {
  featured: readonly FeaturedSite[]
  names: readonly NetworkName[]
  onOpen: (url: string, title: string) => void
  onApp: (id: string) => void
  onPage: (id: string, title: string) => void
  /** Called with what was typed, or with a name that was pressed. Returns false if that leads nowhere. */
  onGo: (text: string) => Promise<boolean>
}

/**
 * A longer list is cut: of 30 names the last 6 are not drawn. Typing such a name into the field
 * reaches the same `onGo` as pressing one.
 */
const NAMES_SHOWN = 24

/** A new tab: pages to open, and one field that takes an address, a name or words to search for. */
export function StartPage({ featured, names, onOpen, onApp, onPage, onGo }: StartPageProps) {
  const [text, setText] = useState('')
  // Spaces alone count as nothing typed, and " a " counts as one character, which is too short to
  // start the matching.
  const words = text.trim()
  // `onGo` reports a miss as false, not as a failure. Throwing here turns it into one, so that a
  // miss and a real failure both show through `go.error`.
  const go = useAction(async () => {
    if (!(await onGo(words))) throw new Error(`Nothing was found at ${words}.`)
  })
  // Keeps the browser from submitting the form itself, which would load a page in place of the
  // app.
  const submit = (event: FormEvent) => {
    event.preventDefault()
    if (words) go.run()
  }
  return (
    <>
      <Page>
        {words.length > 1 ? (
          <Known words={words.toLowerCase()} onOpen={onOpen} onApp={onApp} />
        ) : (
          <>
            <StartMarks onOpen={onOpen} />
            {featured.length > 0 && (
              <section>
                <h2>Featured</h2>
                <ul className={styles.doors}>
                  {featured.map((site) => (
                    <li key={site.url}>
                      <Door site={site} onOpen={onOpen} />
                    </li>
                  ))}
                </ul>
              </section>
            )}
            <FeaturedApps onApp={onApp} onPage={onPage} />
            {names.length > 0 && (
              <section>
                <h2>Names</h2>
                <div className={styles.names}>
                  {names.slice(0, NAMES_SHOWN).map(({ name }) => (
                    <Pill key={name} onClick={() => void onGo(name)}>
                      {name}
                    </Pill>
                  ))}
                </div>
              </section>
            )}
          </>
        )}
      </Page>
      <Foot>
        <ErrorLine text={go.error} />
        <form className={styles.goTo} onSubmit={submit}>
          <Icon name="search" size={20} />
          <input
            aria-label="Go to"
            placeholder="An address, a name or a search"
            inputMode="url"
            enterKeyHint="go"
            autoCapitalize="none"
            autoCorrect="off"
            autoComplete="off"
            spellCheck={false}
            value={text}
            onChange={({ target }) => {
              // The error names the words that were tried, so it must go as soon as the text is
              // different.
              go.clearError()
              setText(target.value)
            }}
          />
          <IconButton type="submit" label="Go" disabled={!words} aria-busy={go.busy}>
            <Icon name="next" size={20} />
          </IconButton>
        </form>
      </Foot>
    </>
  )
}

function Door({
  site: { url, title, picture, about },
  onOpen,
}: {
  site: FeaturedSite
  onOpen: StartPageProps['onOpen']
}) {
  // Set when the picture does not load. `source` then becomes null and the letter sign takes over,
  // as it does for a site without a picture. The flag is not reset while the door is mounted, so a
  // failed picture is not requested over and over.
  const [failed, setFailed] = useState(false)
  const source = picture && !failed ? picUrl(picture) : null
  return (
    <button type="button" className={styles.door} onClick={() => onOpen(url, title)}>
      <span className={styles.view}>
        {source ? (
          <StrangersPicture src={source} alt="" loading="lazy" onError={() => setFailed(true)} />
        ) : (
          <SiteSign url={url} title={title} />
        )}
      </span>
      <b>{title}</b>
      <small>{about || siteShortLabel(url)}</small>
    </button>
  )
}

const AppSign = ({ entry }: { entry: AppEntry }) => (
  <span className={styles.app}>
    <AppGlyph entry={entry} />
  </span>
)

/** The apps that the network features. A press opens the page about the app or, if there is none, the app itself. */
function FeaturedApps({ onApp, onPage }: Pick<StartPageProps, 'onApp' | 'onPage'>) {
  const { catalogue } = useDesk()
  // Looks up each featured id and filters in the same pass: an id that the catalogue does not know
  // gives an empty array and drops out. A note that comes with the feature wins over the app's
  // own, and an empty one falls back to it.
  const apps = useFeaturedApps().apps.flatMap(({ id, note }) => {
    const entry = catalogue.entryOf(id)
    return entry ? [{ entry, note: note || entry.note }] : []
  })
  // Tested after the filtering, so the heading does not stand above an empty list when the
  // catalogue knows none of the featured apps.
  if (apps.length === 0) return null
  return (
    <section>
      <h2>Apps</h2>
      <Rows>
        {apps.slice(0, APPS_SHOWN).map(({ entry, note }) => (
          <Row
            key={entry.id}
            picture={<AppSign entry={entry} />}
            title={entry.name}
            line={note}
            onPress={() => (hasAppPage(entry.id) ? onPage(entry.id, entry.name) : onApp(entry.id))}
          />
        ))}
      </Rows>
    </section>
  )
}

/**
 * Declared below the component that uses it, which works because the component reads it only when
 * drawn, after the whole module has run. The cut comes after unknown apps are dropped, so they do
 * not take up places.
 */
const APPS_SHOWN = 6
/**
 * Counts for apps and for pages separately, so up to ten rows can show.
 */
const FOUND_MAX = 5

/** Apps and pages that match what has been typed so far. */
function Known({ words, onOpen, onApp }: Pick<StartPageProps, 'onOpen' | 'onApp'> & { words: string }) {
  const { catalogue } = useDesk()
  const { marks, history } = useBook()
  // Only the texts are put in lower case here. `words` must arrive that way, as `StartPage` sends
  // it, or a capital letter in it would match nothing.
  const fits = (...texts: string[]) => texts.some((text) => text.toLowerCase().includes(words))
  // The catalogue's own apps come before the installed ones, so they fill the five places first.
  // Only names are compared, not notes.
  const apps = [...catalogue.apps, ...catalogue.installed].filter(({ name }) => fits(name)).slice(0, FOUND_MAX)
  // The map keeps one entry per address, so a bookmarked page that was also visited shows once. A
  // later entry replaces the value but keeps the first one's position: a bookmark "Tea" followed
  // by a visit "Tea house" to the same address gives one row, in the bookmark's position, titled
  // "Tea house". Filtering comes after this, so it is the surviving title that must match.
  const pages = [...new Map([...marks, ...history].map((page) => [page.url, page])).values()]
    .filter(({ url, title }) => fits(url, title))
    .slice(0, FOUND_MAX)
  return (
    <Rows label="Known here">
      {apps.map((entry) => (
        <Row
          key={entry.id}
          picture={<AppSign entry={entry} />}
          title={entry.name}
          line={entry.note}
          onPress={() => onApp(entry.id)}
        />
      ))}
      {pages.map(({ url, title }) => (
        <Row
          key={url}
          picture={<SiteSign url={url} title={title} />}
          title={title}
          line={siteShortLabel(url)}
          onPress={() => onOpen(url, title)}
        />
      ))}
    </Rows>
  )
}
