// Quarfe: one box that searches the whole network.

import { useState } from 'react'
import { announce } from '#common/events.ts'
import { postPictureUrl } from '#people/pictures/references.ts'
import { readInDravo } from '#people/sites/on-chain.ts'
import { Button } from '#ui/controls/button.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Search } from '#ui/controls/search.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { Empty } from '#ui/empty.tsx'
import { AppTop, Page } from '#ui/frame/app-frame.tsx'
import { Tabs } from '#ui/frame/tabs.tsx'
import { Told } from '#ui/frame/told.tsx'
import { hasAppPage } from '#ui/icons/app-pages.ts'
import { Row, Rows } from '#ui/lists/row.tsx'
import { startOf } from '#ui/lists/start-of.ts'
import { Price } from '#ui/money/price.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { useSigner } from '#ui/people/use-people.ts'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import { useToldWork } from '#ui/use-work.ts'
import { type Claim, claim, readClaim } from './claim.ts'
import { type Result, search, targetOf } from './find.ts'
import styles from './search.module.css'

/**
 * The search asks for up to 100 pictures, so a broad query can find more than are drawn.
 */
const PICTURES_MAX = 60
const ROWS_MAX = 120
/**
 * Apart from `all`, each key has to equal a `kind` of `Result`, because the tabs filter by
 * comparing the two. The order here is the order of the tabs.
 */
const TABS = {
  all: 'everything',
  image: 'images',
  name: 'names',
  page: 'pages',
  post: 'posts',
  place: 'apps and sites',
} as const
type Tab = keyof typeof TABS

/** The apps that can open right at what was found. */
const OPEN_AT: ReadonlySet<string> = new Set(['market', 'classifieds'])

interface QuarfeProps {
  /** All apps, with the names that people know. */
  apps: () => readonly { id: string; name: string }[]
  /**
   * `at` is the txid of a post here, and is passed only for the apps in `OPEN_AT`.
   */
  openApp: (id: string, at?: string) => void
  /** Opens the page that says what an app is. */
  openPage: (id: string, name: string) => void
}

/**
 * `typed` follows the text box, while `asked` is what the search runs on, so the network is asked
 * per submitted query and not per key press. Claiming takes two steps: a picture's button reads
 * the file and its fee into `offer`, which opens the dialog, and only a yes there makes the wallet
 * inscribe the copy.
 */
export default function Quarfe({ apps, openApp, openPage }: QuarfeProps) {
  const [typed, setTyped] = useState('')
  const [asked, setAsked] = useState('')
  const [tab, setTab] = useState<Tab>('all')
  // The txids of the originals claimed since this page was opened. They are kept in memory only,
  // to turn off the buttons of those pictures.
  const [claimed, setClaimed] = useState<readonly string[]>([])
  const [offer, setOffer] = useState<Claim | null>(null)
  // Without a signer the claim buttons stay disabled, but searching still works.
  const isOpen = useSigner() !== null
  const { tell, news, ...work } = useToldWork()
  // `asked` starts out empty, and an empty query returns entries of every kind but posts, so the
  // page has something to show before the first search.
  const found = useRead(asked, search)

  // Serves both the form and the tags under a picture. Setting both values makes a pressed tag
  // appear in the box as well.
  const ask = (query: string) => {
    setTyped(query)
    setAsked(query.trim())
  }
  const openSite = (url: string, title: string) => announce('quenrix:open', { url, title })
  // The dialog closes only after the wallet has inscribed the copy. If that throws, `offer` stays
  // set, so the dialog remains open and can show the error and be tried again.
  const pay = (wanted: Claim) =>
    work.run(async () => {
      const txid = await claim(wanted)
      setOffer(null)
      // This is the original's txid, since the pictures in the list are compared by it; `txid`
      // above belongs to the new copy.
      setClaimed((before) => [...before, wanted.txid])
      const text = `claimed: ${wanted.title} is yours (${txid.slice(0, 10)}…). It appears in your Library once the network has it.`
      tell({ tone: 'good', text })
    })

  const results = found.data ?? []
  const names = Object.fromEntries(
    (Object.keys(TABS) as Tab[]).map((id) => {
      // No result has the kind `all`, so that tab shows no number. The counts are taken before the
      // limits: with 80 images found, the tab says 80 while 60 are drawn.
      const count = results.filter(({ kind }) => kind === id).length
      return [
        id,
        <span key={id}>
          {TABS[id]} {count > 0 && <small>{count}</small>}
        </span>,
      ]
    }),
  )
  return (
    <>
      <AppTop title="Quarfe" />
      <Page>
        <form
          className={styles.find}
          onSubmit={(event) => {
            // Without this, the browser would submit the form itself and load the page anew.
            event.preventDefault()
            ask(typed)
          }}
        >
          <Search
            label="search the network"
            placeholder="search the network: a name, an image, a page, a word"
            value={typed}
            onChange={setTyped}
          />
          <Button type="submit" kind="main" busy={found.reading}>
            Search
          </Button>
        </form>
        <Tabs small label="What was found" options={names} value={tab} onChange={setTab} />
        <ReadView read={found} shape="rows" empty={<Empty text="Nothing on the network matches that yet." />}>
          {(list) => {
            const shown = list.filter(({ kind }) => tab === 'all' || kind === tab)
            // `flatMap` drops the other kinds and also narrows the type, so `image` and `tags` can
            // be read below without a cast.
            const pictures = shown.flatMap((one) => (one.kind === 'image' ? [one] : [])).slice(0, PICTURES_MAX)
            // Results come as places, names, pages and then posts, and the cut takes the end. With
            // 15 places and 110 names, the `all` tab is full before any page or post, but their
            // own tabs still show them.
            const rows = shown.flatMap((one) => (one.kind === 'image' ? [] : [one])).slice(0, ROWS_MAX)
            // The search can have results while the chosen tab has none, so an empty tab needs its
            // own message.
            return (
              <>
                {shown.length === 0 && <Empty text="Nothing of that kind." />}
                {pictures.length > 0 && (
                  <ul className={styles.pictures}>
                    {pictures.map((one) => (
                      <li key={one.txid}>
                        <button type="button" onClick={() => openExternalUrl(postPictureUrl(one.image) ?? '')}>
                          <StrangersPicture src={postPictureUrl(one.image) ?? ''} alt={one.title} loading="lazy" />
                        </button>
                        <b>{startOf(one.title)}</b>
                        <p>
                          {one.tags.slice(0, 4).map((tag) => (
                            <button key={tag} type="button" onClick={() => ask(tag)}>
                              #{startOf(tag)}
                            </button>
                          ))}
                        </p>
                        <Pill
                          disabled={!isOpen || work.busy || claimed.includes(one.txid)}
                          onClick={() => work.run(async () => setOffer(await readClaim(one)))}
                        >
                          {claimed.includes(one.txid) ? 'claimed' : 'claim it'}
                        </Pill>
                      </li>
                    ))}
                  </ul>
                )}
                <Rows label="Found">
                  {rows.map((one, at) => (
                    <Found
                      // biome-ignore lint/suspicious/noArrayIndexKey: the rows keep no state, so they can be reused.
                      key={at}
                      result={one}
                      apps={apps}
                      openApp={openApp}
                      openSite={openSite}
                      openPage={openPage}
                    />
                  ))}
                </Rows>
              </>
            )
          }}
        </ReadView>
      </Page>
      {offer && (
        <Ask
          question={`Claim “${offer.title}”?`}
          line="Your wallet puts a copy of it on chain, and it is yours."
          facts={{
            'You pay': (
              <>
                about <Price sats={offer.fee} />
              </>
            ),
          }}
          yes="Claim it"
          busy={work.busy}
          error={news.tone === 'bad' ? news.text : null}
          onYes={() => pay(offer)}
          onClose={() => setOffer(null)}
        />
      )}
      <Told {...news} text={offer ? null : news.text} />
    </>
  )
}

interface FoundProps extends QuarfeProps {
  /**
   * Images are left out because they are drawn as tiles with a claim button, not as rows.
   */
  result: Exclude<Result, { kind: 'image' }>
  openSite: (url: string, title: string) => void
}

/**
 * Turns one result into a row and picks what a press does by its kind. A row without `onPress` is
 * for a result that leads nowhere.
 */
function Found({ result, apps, openApp, openSite, openPage }: FoundProps) {
  switch (result.kind) {
    case 'name': {
      const target = targetOf(result.target)
      const open = target && ('app' in target ? () => openApp(target.app) : () => openSite(target.url, result.name))
      return (
        <Row
          title={result.name}
          line={<code>{startOf(result.target) || 'points nowhere yet'}</code>}
          {...(open && { onPress: open })}
        />
      )
    }
    case 'page':
      return (
        <Row
          title={result.title}
          line={`a page in Dravo · ${result.subject}`}
          onPress={() => void readInDravo(result.subject)}
        />
      )
    case 'place': {
      const { name, note, app, url } = result
      // If the app has a page about itself, open that first: it says more than this line.
      const open = app
        ? hasAppPage(app)
          ? () => openPage(app, name)
          : () => openApp(app)
        : () => openSite(url ?? '', name)
      return <Row title={name} line={url ? `${note} · ${url.replace(/^https?:\/\//, '')}` : note} onPress={open} />
    }
    case 'post': {
      const { txid, body, app, board, ts } = result.post
      // A post without an app counts as one of `morvik`. If the list of apps lacks the id, the row
      // shows the bare id and can't be pressed.
      const home = apps().find(({ id }) => id === (app || 'morvik'))
      const where = home?.name ?? (app || 'morvik')
      // A post of the app `void` opens as a site, from output 0 of its transaction. For others the
      // app opens, at the post itself if it is in `OPEN_AT`.
      const open = () => {
        if (app === 'void') openSite(`chain:${txid}_0`, body)
        else if (home) openApp(home.id, OPEN_AT.has(home.id) ? txid : undefined)
      }
      // `ts` is in seconds, while `Date` takes milliseconds. An empty board is dropped when the
      // parts are joined.
      const parts = [where, board && `/${board.toLowerCase()}/`, new Date(ts * 1000).toLocaleDateString()]
      return (
        <Row title={body.slice(0, 120)} line={parts.filter(Boolean).join(' · ')} {...(home && { onPress: open })} />
      )
    }
  }
}
