/*
 * Lists the small apps on this desktop and those in the registry, and shows one of them in a
 * sheet. The sheet opens for a pressed row (`shown`) or for what the window was asked to show
 * (`at`, looked up by `findTod`). Closing it clears the first and marks the second as answered.
 * Installing and removing happen in the sheet, and the list of installed apps is read again when
 * the event about changed tods comes.
 */
import { useEffect, useState } from 'react'
import { Failure } from '#common/errors.ts'
import { listen } from '#common/events.ts'
import type { At } from '#common/open-app.ts'
import { shortId } from '#common/texts/short-text.ts'
import { type PublishedTod, readPublishedTods } from '#people/sites/tod-registry.ts'
import {
  fetchTodSource,
  type InstalledTod,
  installTod,
  listInstalledTods,
  parseTod,
  uninstallTod,
} from '#people/sites/tods.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { Sheet } from '#ui/dialogs/dialog.tsx'
import { Empty } from '#ui/empty.tsx'
import { AppTop, Foot, Page } from '#ui/frame/app-frame.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { usePerson } from '#ui/people/use-person.ts'
import { ReadView } from '#ui/read-view.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useAction } from '#ui/use-action.ts'
import { useAt } from '#ui/use-at.ts'
import { useRead } from '#ui/use-read.ts'
import styles from './tods.module.css'

/**
 * 64 lowercase hex digits, a dot or an underscore, then a number. Whatever does not match is
 * looked up as a name.
 */
const OUTPOINT = /^[0-9a-f]{64}[._]\d+$/

interface DenProps {
  /** The small app to show: its name, or the outpoint of its page. */
  at?: At | null
  /**
   * Called here with "workshop", or with "tod:" and the name of an installed app.
   */
  onOpenApp: (id: string) => boolean
}

/**
 * What the Den shows about a small app. It can come from the registry of published apps, from the app's own page, or
 * from this desktop.
 */
type Shown = Pick<PublishedTod, 'name' | 'title' | 'glyph' | 'about'> & { outpoint: string | null; author?: string }

/** Finds a small app by its name in the registry, or by the outpoint of its page. */
async function findTod(asked: string): Promise<Shown> {
  if (OUTPOINT.test(asked)) {
    // Both spellings are accepted, but one is passed on, because the sheet compares outpoints as
    // plain strings.
    const outpoint = asked.replace('.', '_')
    return { ...parseTod((await fetchTodSource(outpoint)).text), outpoint }
  }
  // The name must match exactly, and the first match is taken.
  const found = (await readPublishedTods()).find(({ name }) => name === asked)
  if (!found) throw new Failure('not-found', `Nobody has published a small app called “${asked}”.`)
  return found
}

/** Small apps that people published, and those on this desktop. */
export default function Den({ at = null, onOpenApp }: DenProps) {
  const asked = at?.place ?? null
  const published = useRead('tods', readPublishedTods)
  const [here, setHere] = useState(listInstalledTods)
  const [shown, setShown] = useState<Shown | null>(null)
  // The event carries nothing that is used here; the whole list is read again. The arrow returns
  // what `listen` returns, for React to call as the cleanup.
  useEffect(() => listen('quenrix:tods-changed', () => setHere(listInstalledTods())), [])
  // The request whose sheet or error was closed. It is compared as an object, not by its place, so
  // asking for "clock" again with a new `At` opens the sheet again.
  const [answered, setAnswered] = useState<At | null>(null)
  const found = useRead(asked, findTod)
  // A row that was pressed earlier would hide the app now asked for, since `shown` goes first
  // below.
  useAt(at, () => {
    setShown(null)
    // Somebody may have published it since.
    if (found.error) found.again()
  })
  // Null once this request was answered, which takes away its spinner, error and sheet together.
  const wanted = at === answered ? null : found
  const open = shown ?? wanted?.data
  // Goes by name alone, because a name can be installed only once here: an app from another maker
  // with the same name also gets the mark "here".
  const isHere = ({ name }: Shown) => here.some((tod) => tod.name === name)
  const row = (tod: Shown, side?: string) => (
    <Row
      key={tod.outpoint ?? tod.name}
      picture={<Sign glyph={tod.glyph} />}
      title={tod.title || tod.name}
      line={tod.about || tod.name}
      side={side && <small>{side}</small>}
      onPress={() => setShown(tod)}
    />
  )
  return (
    <>
      <AppTop title="Den" />
      <Page>
        {wanted?.state === 'loading' && asked && <Spinner label={`Looking for ${asked}…`} />}
        <ErrorLine text={wanted?.error} onClear={() => setAnswered(at)} />
        {here.length > 0 && (
          <section>
            <h2>On your desktop</h2>
            <Rows label="On your desktop">{here.map((tod) => row(tod))}</Rows>
          </section>
        )}
        <section>
          <h2>From the network</h2>
          <ReadView
            read={published}
            shape="rows"
            empty={
              <Empty title="Nobody has published one yet" text="The workshop makes a small app out of one page." />
            }
          >
            {(tods) => (
              <Rows label="From the network">{tods.map((tod) => row(tod, isHere(tod) ? 'here' : undefined))}</Rows>
            )}
          </ReadView>
        </section>
      </Page>
      <Foot>
        <Button wide onClick={() => onOpenApp('workshop')}>
          Make one
        </Button>
      </Foot>
      {open && (
        <TodSheet
          tod={open}
          installed={here.find(({ name }) => name === open.name)}
          onOpen={({ name }) => onOpenApp(`tod:${name}`)}
          onClose={() => {
            // Both are needed: without the first a pressed row would stay open, and without the
            // second the app that was asked for would show again at once.
            setShown(null)
            setAnswered(at)
          }}
        />
      )}
    </>
  )
}

/**
 * Hidden from screen readers, because the title stands next to it as text.
 */
const Sign = ({ glyph }: { glyph: string }) => (
  <span aria-hidden="true" className={styles.sign}>
    {glyph}
  </span>
)

interface TodSheetProps {
  tod: Shown
  /**
   * Found by name, so it may be a different small app than `tod`.
   */
  installed: InstalledTod | undefined
  onOpen: (tod: InstalledTod) => void
  onClose: () => void
}

function TodSheet({ tod, installed, onOpen, onClose }: TodSheetProps) {
  const [isRemoving, setRemoving] = useState(false)
  const { outpoint, name, title, author } = tod
  const maker = usePerson(author)
  // True if the installed app with this name came from another outpoint. Without an outpoint for
  // `tod` there is nothing to compare, so it is false.
  const isAnother = installed !== undefined && outpoint !== null && installed.outpoint !== outpoint
  const install = useAction(async () => {
    // Without an outpoint there is no page to fetch.
    if (!outpoint) return
    const found = parseTod((await fetchTodSource(outpoint)).text)
    // Check the page's own name: the list may lead to a different small app than it says.
    if (found.name !== name) throw new Error('That page is not the small app that the list says it is.')
    // Reached only when the page was fetched, parsed and has the expected name; an error before
    // this leaves the installed app as it was and shows in the sheet.
    installTod(found, outpoint, isAnother)
  })
  // The question takes the place of the sheet, and "no" brings the sheet back. This return must
  // stay below the hooks, which React needs in the same order at every render.
  if (isRemoving)
    return (
      <Ask
        danger
        question={`Remove ${title || name}?`}
        line="Everything it saved on this device goes with it."
        yes="Remove it"
        onYes={() => {
          // Removes by name, then closes the whole sheet and not just the question.
          uninstallTod(name)
          onClose()
        }}
        onClose={() => setRemoving(false)}
      />
    )
  return (
    <Sheet title={title || name} busy={install.busy} onClose={onClose}>
      <div className={styles.about}>
        <Sign glyph={tod.glyph} />
        <p>{tod.about || 'Its maker says nothing about it.'}</p>
      </div>
      <small className={styles.hint}>
        {author && `By ${maker?.name ?? shortId(author)}. `}It cannot go online, and asks you before it pays or posts.
        {isAnother && ' You already have one with this name. This one replaces it, and can read what it saved.'}
      </small>
      <ErrorLine text={install.error} />
      <Buttons>
        {installed && (
          <Button wide onClick={() => setRemoving(true)}>
            Remove
          </Button>
        )}
        {isAnother && (
          <Button wide busy={install.busy} onClick={install.run}>
            Take this one
          </Button>
        )}
        {installed ? (
          <Button
            wide
            kind="main"
            onClick={() => {
              // Closing first also marks the request as answered, so the sheet does not stand in
              // the Den when the user returns to it.
              onClose()
              onOpen(installed)
            }}
          >
            Open
          </Button>
        ) : (
          <Button wide kind="main" busy={install.busy} onClick={install.run}>
            Put it on my desktop
          </Button>
        )}
      </Buttons>
    </Sheet>
  )
}
