/*
 * Reads a site off the chain and draws it in a frame, below a bar with back, forward, an address
 * field and a button that reads it again. The outer component parses the address and does the
 * reading; the inner one is mounted with the result and holds the places visited and the page in
 * the frame. The frame reports fragments and pressed links as messages. The inner component
 * records them and, for a link, either tells the frame to scroll or replaces it. What the page
 * asks of the wallet goes through a table of requests, with `onAsk` for questions to the user.
 */
import { useEffect, useRef, useState } from 'react'
import { APPS } from '#apps/apps.ts'
import { chainTitle, siteShortLabel } from '#common/addresses/site-labels.ts'
import { pick } from '#common/json.ts'
import type { At } from '#common/open-app.ts'
import { quoted } from '#common/texts/quoted.ts'
import { type OpenedSite, openSite } from '#people/sites/store/open-site.ts'
import { pageOf } from '#people/sites/store/own-sites.ts'
import { parseSiteAddress, type SiteAddress } from '#people/sites/store/site-address.ts'
import { Button, IconButton } from '#ui/controls/button.tsx'
import { Empty } from '#ui/empty.tsx'
import { Icon } from '#ui/icon.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { siteCsp } from '#ui/strangers/policies.ts'
import type { Question, RequestTable } from '#ui/strangers/requests/request.ts'
import { SITE_REQUESTS } from '#ui/strangers/requests/site-requests.ts'
import { siteHead } from '#ui/strangers/site-head.ts'
import { pageText, pathFrom, singlePage } from '#ui/strangers/site-text.ts'
import { StrangersPage, type StrangersPageHandle } from '#ui/strangers/strangers-page.tsx'
import { useAt } from '#ui/use-at.ts'
import { useRead } from '#ui/use-read.ts'
import { useSteady } from '#ui/use-steady.ts'
import styles from './chain-site.module.css'
import { beginAt, goneTo, moved, type Place, placeOf } from './places.ts'
import { VoidBar } from './void-bar.tsx'

/** Everything that a site may ask of the wallet, the network and the apps. */
const REQUESTS: RequestTable = Object.assign({}, SITE_REQUESTS, ...APPS.map(({ siteRequests }) => siteRequests))

interface ChainSiteViewProps {
  /** "chain:…" or "void:…" */
  url: string
  /** The fragment to show. It may change while the site is open. */
  at?: At
  onTitle: (title: string) => void
  onClose: () => void
  /** Called when the user types another address. Returns false if it leads nowhere. */
  onGo: (text: string) => Promise<boolean>
  /**
   * Puts a question from the page to the user; the promise gives the answer, true for yes.
   */
  onAsk: (question: Question) => Promise<boolean>
}

interface Opened extends OpenedSite {
  /**
   * The address of the site's board. It is looked up only for a site with a key, and is null for
   * others.
   */
  readonly board: string | null
}

/** A site on chain, in its newest version. */
export default function ChainSiteView(props: ChainSiteViewProps) {
  const { url, onTitle, onClose, onGo } = props
  // A text that is no site address gives nothing to read. The hooks below must still run in the
  // same order on each drawing, so the return for this case comes after them.
  const address = parseSiteAddress(url)
  // Only the outpoint and the key are passed on: the path in the address picks a fragment and has
  // no part in the reading. The site and its board are fetched side by side, and if either fails,
  // the whole reading fails.
  const site = useRead(address && { outpoint: address.outpoint, key: address.key }, async (at): Promise<Opened> => {
    const [opened, board] = await Promise.all([openSite(at), at.key && window.quenrix.wallet.voidBoard(at.key)])
    return { ...opened, board: board ? board.address : null }
  })
  // Undefined while the site is being read and when it has no version with a manifest; no title is
  // reported then.
  const name = site.data?.version?.manifest.name
  // The caller makes a new `onTitle` on each drawing. If the effect depended on that function
  // directly, it would run after each one, and since reporting a title changes the windows, it
  // could set off the next drawing.
  const told = useSteady({ onTitle })
  useEffect(() => {
    if (name) told.onTitle(chainTitle(url, name))
  }, [url, name, told])
  if (!address)
    return (
      <Empty
        failed
        title="That is not the address of a site"
        text="Part of it may be missing."
        action={<Button onClick={onClose}>Close this tab</Button>}
      />
    )
  // The key holds the version number as well as the address. If reading again finds version 4
  // after 3, a new `Site` is mounted, which starts at the first page with an empty back list. If
  // it is still version 3, the key stays the same.
  return (
    <ReadView read={site} loading="Reading it off the chain…" empty="There is nothing there.">
      {(opened) => (
        <Site
          key={`${url} ${opened.n}`}
          {...props}
          address={address}
          opened={opened}
          onGo={onGo}
          onReload={site.again}
        />
      )}
    </ReadView>
  )
}

interface SiteProps extends ChainSiteViewProps {
  address: SiteAddress
  opened: Opened
  onReload: () => void
}

function Site({ url, at, address, opened, onGo, onAsk, onReload }: SiteProps) {
  // With `version` the site is a folder of files; without it, `single` may hold one file to show
  // as a page.
  const { version, single, n, proven, board } = opened
  // Runs once per mount. A fragment handed in through `at` wins over the one in the address, and
  // later changes of `at` are dealt with by `useAt` below.
  const [places, setPlaces] = useState(() =>
    beginAt({ page: (version && pageOf(version.files)) ?? null, hash: at?.place ?? address.path }),
  )
  /**
   * The page that the frame shows, and the fragment that it began with. Opening another page raises `round`, which
   * makes a new frame. Going to another fragment only scrolls the page.
   */
  const [shown, setShown] = useState({ ...placeOf(places), round: 0 })
  const frame = useRef<StrangersPageHandle>(null)
  // `here` is where the user is now, while `shown` holds the fragment that the frame began with.
  // After a move from #a to #b on one page, `here.hash` is "b" and `shown.hash` is still "a", so
  // the head given to the running frame does not change.
  const here = placeOf(places)
  const name = version ? quoted(version.manifest.name, 40) : 'This page on chain'

  // Moves only the frame. The callers update `places` themselves, since a step back and a new link
  // change that list in different ways.
  const show = (place: Place) => {
    if (place.page === shown.page) frame.current?.tell({ type: 'site-nav-go', hash: place.hash })
    else setShown({ ...place, round: shown.round + 1 })
  }
  // `moved` returns the same object at either end of the list, so comparing identity is enough to
  // notice that there is nowhere to go.
  const step = (by: -1 | 1) => {
    const next = moved(places, by)
    if (next === places) return
    setPlaces(next)
    show(placeOf(next))
  }
  // Follows a link within the folder, and does nothing if no file fits. Only the first "#"
  // separates file and fragment: "docs#a#b" gives the file "docs" and, joined again, the fragment
  // "a#b".
  const openPage = (link: string) => {
    const [file = '', ...rest] = link.split('#')
    const page = version && pathFrom(here.page ?? '', file)
    // The first path that exists wins. For "docs" these are "docs", "docsindex.html",
    // "docs/index.html" and "docs.html"; the second form is there for a path with a slash at its
    // end, as "docs/" becomes "docs/index.html".
    const found =
      page && [page, `${page}index.html`, `${page}/index.html`, `${page}.html`].find((path) => version.files.has(path))
    if (!found) return
    const place = { page: found, hash: rest.join('#') }
    setPlaces(goneTo(places, place))
    show(place)
  }
  // The message comes from the site's page and can have any shape, so each field is checked before
  // use, and anything else is ignored.
  const onMessage = (message: unknown) => {
    const type = pick(message, 'type')
    const hash = pick(message, 'hash')
    const link = pick(message, 'address')
    // The page is already at this fragment, so the place is only recorded; calling `show` would
    // send it there again. The updater form matters because several messages can arrive before the
    // next drawing.
    if (type === 'site-nav' && typeof hash === 'string')
      setPlaces((before) => goneTo(before, { page: shown.page, hash: hash.replace(/^#/, '') }))
    if (type === 'site-page' && typeof link === 'string') openPage(link)
  }

  // Only tells the frame to scroll. The list of places changes when the frame reports a fragment
  // itself.
  useAt(at, (hash) => frame.current?.tell({ type: 'site-nav-go', hash }))

  // Comes out empty if the folder has no page to show, or if there is neither a version nor a
  // single file; a notice then takes the frame's place.
  const html = version
    ? shown.page && pageText(version.files, shown.page)
    : single && singlePage(single.type, single.bytes)
  return (
    <div className={styles.site}>
      <div className={styles.where}>
        {places.at > 0 && (
          <IconButton data-back label="Back" onClick={() => step(-1)}>
            <Icon name="back" size={20} />
          </IconButton>
        )}
        {places.at < places.all.length - 1 && (
          <IconButton label="Forward" onClick={() => step(1)}>
            <Icon name="next" size={20} />
          </IconButton>
        )}
        <Where key={url} url={url} onGo={onGo} />
        <IconButton
          label={n > 1 ? `Version ${n}: look for a newer one` : 'Look for a newer version'}
          onClick={onReload}
        >
          <Icon name="resync" size={18} />
        </IconButton>
      </div>
      {html ? (
        <StrangersPage
          key={shown.round}
          ref={frame}
          title={version?.manifest.name ?? 'A page on chain'}
          html={html}
          policy={siteCsp()}
          head={siteHead({ hash: shown.hash, sealed: address.key && board ? { key: address.key, board } : null })}
          asks={{
            table: REQUESTS,
            page: {
              name,
              address: address.key ? 'void:' : address.outpoint,
              proven,
              ...(address.key && { voidKey: address.key }),
            },
            ask: onAsk,
          }}
          onMessage={onMessage}
        />
      ) : (
        <Empty
          failed
          title="This cannot be shown as a page"
          text={single?.type ?? 'It is a folder of files without a page.'}
        />
      )}
      {address.key && <VoidBar siteKey={address.key} />}
    </div>
  )
}

/** Shows the address, and lets the user type another one. */
function Where({ url, onGo }: Pick<ChainSiteViewProps, 'url' | 'onGo'>) {
  const short = siteShortLabel(url)
  // Null means that the user is not editing, and the field shows the short label. A field that the
  // user has cleared holds an empty text, which `??` keeps, so the label does not jump back in
  // while they type.
  const [text, setText] = useState<string | null>(null)
  const [isLost, setLost] = useState(false)
  return (
    <form
      className={styles.address}
      onSubmit={async (event) => {
        // Without this the browser would submit the form itself and load a page. Blank text goes
        // nowhere, and an address that leads nowhere marks the field as invalid until the next
        // change.
        event.preventDefault()
        if (text?.trim()) setLost(!(await onGo(text)))
      }}
    >
      <Icon name="chain" size={16} />
      <input
        aria-label="Go to"
        aria-invalid={isLost || undefined}
        inputMode="url"
        enterKeyHint="go"
        autoCapitalize="none"
        autoCorrect="off"
        autoComplete="off"
        spellCheck={false}
        value={text ?? short}
        onFocus={({ target }) => {
          // The whole address replaces the short label on focus. Selecting waits for the next
          // animation frame, when the input holds the new text; done at once, it would act on the
          // label.
          setText(url)
          requestAnimationFrame(() => target.select())
        }}
        onBlur={() => setText(null)}
        onChange={({ target }) => {
          setLost(false)
          setText(target.value)
        }}
      />
    </form>
  )
}
