// All apps: the wallet's own, and those that people list on the network.
import { type ReactNode, useEffect, useState } from 'react'
import { later } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { hosts } from '#common/hosts.ts'
import { type AppListing, KIND_GLYPH, KIND_NAME, type Kind } from '#people/sites/app-listings.ts'
import { Button } from '#ui/controls/button.tsx'
import { Check } from '#ui/controls/check.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Search } from '#ui/controls/search.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { Empty } from '#ui/empty.tsx'
import { AppTop, Foot, Page } from '#ui/frame/app-frame.tsx'
import { Icon } from '#ui/icon.tsx'
import { AppGlyph } from '#ui/icons/app-glyph.tsx'
import { Badge } from '#ui/lists/badge.tsx'
import { Card } from '#ui/lists/card.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import { startOf } from '#ui/lists/start-of.ts'
import { useIdentity } from '#ui/people/use-people.ts'
import { usePerson } from '#ui/people/use-person.ts'
import { ReadView } from '#ui/read-view.tsx'
import { useAction } from '#ui/use-action.ts'
import { useRead } from '#ui/use-read.ts'
import type { Desk } from '../app.ts'
import styles from './directory.module.css'
import { WALLETS } from './form.ts'
import { ListingFormView } from './listing-form.tsx'
import { checkSite, matches, readListings, readOwnListings, takeDown } from './listings.ts'
import { AppPicture } from './picture.tsx'

const DOWN_MS = 15_000
type Tab = 'all' | 'own' | Kind
const TABS: Readonly<Record<Tab, string>> = {
  all: 'All',
  own: 'In Quenrix',
  app: 'Apps',
  game: 'Games',
  tool: 'Tools',
  wallet: 'Wallets',
  site: 'Websites',
}
const WALLET_NAMES: Readonly<Record<string, string>> = { ...WALLETS, brc100: 'BRC-100', metanet: 'Metanet' }

type DirectoryProps = Pick<Desk, 'apps' | 'home' | 'openApp'>

export default function Directory({ apps, home, openApp }: DirectoryProps) {
  const [version, setVersion] = useState(0)
  const [search, setSearch] = useState('')
  const [tab, setTab] = useState<Tab>('all')
  const [editing, setEditing] = useState<AppListing | 'new' | null>(null)
  /** Draws the ticks again after something was added to or removed from the home. */
  const [, setTicks] = useState(0)
  const listings = useRead('all', readListings, { version })
  const me = useIdentity()
  const own = useRead(me, readOwnListings, { version })
  const readAgain = () => setVersion((now) => now + 1)
  const { data } = listings
  useEffect(() => {
    if (data) home.learn(data)
  }, [data, home])

  if (editing) {
    const listing = editing === 'new' ? null : editing
    return (
      <>
        <AppTop
          title={listing ? `Change “${listing.name}”` : 'Add your app'}
          onBack={() => setEditing(null)}
          back="every app"
        />
        <ListingFormView listing={listing} address={me} onDone={readAgain} onClose={() => setEditing(null)} />
      </>
    )
  }

  const tick = (id: string, name: string) => (
    <Check
      label={
        <>
          <span className="unseen">{name} </span>on {home.name}
        </>
      }
      checked={home.has(id)}
      onChange={(there) => {
        home.put(id, there)
        setTicks((now) => now + 1)
      }}
    />
  )
  const builtIn = apps().filter(({ id, name, note }) => !id.startsWith('app:') && matches(search, name, note))
  const kindOf = tab === 'all' || tab === 'own' ? null : tab
  const fits = ({ name, about, host, tags, kind }: AppListing) =>
    (!kindOf || kind === kindOf) && matches(search, name, about, host, ...tags, kind)
  return (
    <>
      <AppTop title="Find apps" />
      <Page>
        <Search label="Search apps, games, wallets…" value={search} onChange={setSearch} />
        <div className={styles.tabs}>
          {(Object.keys(TABS) as Tab[]).map((id) => (
            <Pill key={id} pressed={id === tab} onClick={() => setTab(id)}>
              {TABS[id]}
            </Pill>
          ))}
        </div>
        {own.data && own.data.length > 0 && (
          <section className={styles.part}>
            <h2>Your listings</h2>
            {own.data.map((listing) => (
              <OwnListing
                key={listing.txid}
                listing={listing}
                onChange={() => setEditing(listing)}
                onChanged={readAgain}
              />
            ))}
          </section>
        )}
        {kindOf === null && builtIn.length > 0 && (
          <section className={styles.part}>
            <h2>In Quenrix</h2>
            <p className={styles.quiet}>
              Tap a name to open it. Tick one to keep it on your {home.name}; every one is in All apps either way.
            </p>
            <ul className={styles.apps}>
              {builtIn.map((entry) => (
                <li key={entry.id}>
                  <Rows>
                    <Row
                      picture={<AppGlyph entry={entry} />}
                      title={entry.name}
                      line={entry.note}
                      onPress={() => openApp(entry.id)}
                    />
                  </Rows>
                  {tick(entry.id, entry.name)}
                </li>
              ))}
            </ul>
          </section>
        )}
        {tab !== 'own' && (
          <section className={styles.part}>
            <h2>From the network</h2>
            <p className={styles.quiet}>
              Listed by the people who make them, or use them. Each runs on its own site; Quenrix is connected when it
              opens.
            </p>
            <ReadView read={listings} shape="rows" loading="Reading the list…" empty="">
              {(list) => {
                const found = list.filter(fits)
                return found.length > 0 ? (
                  <div className={styles.cards}>
                    {found.map((listing) => (
                      <ListedApp
                        key={listing.txid}
                        listing={listing}
                        open={openApp}
                        tick={tick(`app:${listing.txid}`, listing.name)}
                      />
                    ))}
                  </div>
                ) : (
                  <Empty
                    text={search || tab !== 'all' ? 'Nothing matches that yet.' : 'Nothing listed yet.'}
                    action={<Button onClick={() => setEditing('new')}>List the first one</Button>}
                  />
                )
              }}
            </ReadView>
          </section>
        )}
        <p className={styles.quiet}>
          The same list is on the web for anyone, with how to bring an app.{' '}
          <Pill onClick={() => announce('quenrix:open', { url: `${hosts.fallbackReader}/apps`, title: 'Apps' })}>
            Open it
          </Pill>
        </p>
      </Page>
      <Foot>
        <Button wide kind="main" icon={<Icon name="add" size={18} />} onClick={() => setEditing('new')}>
          Add your app
        </Button>
      </Foot>
    </>
  )
}

const glyphOf = ({ icon, kind }: AppListing): string => icon || (kind ? KIND_GLYPH[kind] : '▣')

interface ListedAppProps {
  listing: AppListing
  open: (id: string) => void
  tick: ReactNode
}

function ListedApp({ listing, open, tick }: ListedAppProps) {
  const { txid, name, host, about, kind, wallets, verified, by, author, picture, featured } = listing
  const known = usePerson(author)?.name
  const lister = known ?? (by?.number === undefined ? `${author.slice(0, 8)}…` : `#${by.number}`)
  return (
    <Card className={featured ? styles.featured : undefined}>
      <Rows>
        <Row
          picture={<AppPicture picture={picture} icon={glyphOf(listing)} size={44} />}
          title={name}
          line={host}
          tip={`Open ${host}`}
          onPress={() => open(`app:${txid}`)}
        />
      </Rows>
      {about && <p>{startOf(about)}</p>}
      <p className={styles.tabs}>
        {kind && <Badge>{KIND_NAME[kind]}</Badge>}
        {wallets.map((id) => (
          <Badge key={id}>{Object.hasOwn(WALLET_NAMES, id) ? WALLET_NAMES[id] : id}</Badge>
        ))}
      </p>
      <small className={verified ? styles.own : styles.quiet}>
        {verified ? `✓ ${host} says it is theirs` : `listed by ${lister}`}
      </small>
      {tick}
    </Card>
  )
}

interface OwnListingProps {
  listing: AppListing
  onChange: () => void
  /** Called when the lists have to be read again. */
  onChanged: () => void
}

function OwnListing({ listing, onChange, onChanged }: OwnListingProps) {
  const { txid, name, status, verified, picture } = listing
  const [said, say] = useState<string | null>(null)
  const [asking, setAsking] = useState(false)
  const work = useAction(async (task: () => Promise<string>) => say(await task().catch(messageOf)))
  const check = async () => {
    say('Asking the site…')
    const yes = await checkSite(txid)
    onChanged()
    return yes ? '✓ The site says it is yours.' : 'The site does not name you yet. It is asked again every day.'
  }
  const down = async () => {
    await takeDown(txid)
    later(DOWN_MS, onChanged)
    return 'Taken down. It goes in a minute, once the network reads it.'
  }
  return (
    <Card>
      <Rows>
        <Row
          picture={<AppPicture picture={picture} icon={glyphOf(listing)} size={44} />}
          title={name}
          line={[status, said ?? (verified ? 'the site says it is yours' : 'not confirmed by the site')]
            .filter(Boolean)
            .join(' · ')}
        />
      </Rows>
      <div className={styles.tabs}>
        <Pill disabled={work.busy} onClick={onChange}>
          Change
        </Pill>
        <Pill disabled={work.busy} onClick={() => work.run(check)}>
          Check
        </Pill>
        <Pill disabled={work.busy} onClick={() => setAsking(true)}>
          Take down
        </Pill>
      </div>
      {asking && (
        <Ask
          danger
          question={`Take “${name}” down?`}
          line="It stops showing everywhere; the record stays on the chain."
          yes="Take it down"
          onYes={() => {
            setAsking(false)
            void work.run(down)
          }}
          onClose={() => setAsking(false)}
        />
      )}
    </Card>
  )
}
