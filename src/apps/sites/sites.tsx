import { useState } from 'react'
import { utf8 } from '#common/bytes.ts'
import { announce } from '#common/events.ts'
import { parseJson } from '#common/json.ts'
import type { At } from '#common/open-app.ts'
import { maybe, readAs, record, text } from '#common/shape.ts'
import { counted } from '#common/texts/numbers.ts'
import { readFeaturedSites, setFeaturedSites } from '#people/sites/featured-sites.ts'
import { announceVersion, forgetOwnSite, listOwnSites, type OwnSite } from '#people/sites/store/own-sites.ts'
import { siteAddressOf } from '#people/sites/store/site-address.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { NothingYet } from '#ui/empty.tsx'
import { AppTop, Foot, Page } from '#ui/frame/app-frame.tsx'
import { checkFeaturer } from '#ui/icons/featured-apps.ts'
import { Row, Rows } from '#ui/lists/row.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useAction } from '#ui/use-action.ts'
import { useAt } from '#ui/use-at.ts'
import { useRead } from '#ui/use-read.ts'
import { PublishPage, type SiteDraft } from './publish-page.tsx'
import styles from './sites.module.css'

const Draft = record({ name: maybe(text), page: text })

/** Reads the JSON in which another app hands over a page to publish. Returns null for any other text. */
function draftIn(place: string): SiteDraft | null {
  const draft = readAs(Draft, parseJson(place))
  return draft ? { name: draft.name ?? '', files: new Map([['index.html', utf8(draft.page)]]) } : null
}

type View = { at: 'list' } | { at: 'publish'; site?: OwnSite; draft?: SiteDraft } | { at: 'site'; site: OwnSite }

/** The user's own sites on chain. */
export default function Sites({ at, onOpenApp }: { at?: At | null; onOpenApp: (id: string) => boolean }) {
  const [view, setView] = useState<View>({ at: 'list' })
  /**
   * Goes up with each draft, so that every draft gets a new form. Otherwise, files from an earlier draft could be
   * published under the new draft's name.
   */
  const [round, setRound] = useState(0)
  useAt(at, (place) => {
    const draft = draftIn(place)
    if (!draft) return
    setView({ at: 'publish', draft })
    setRound((last) => last + 1)
  })
  const sites = useRead('site', listOwnSites)
  if (view.at === 'publish')
    return (
      <PublishPage
        key={round}
        kind="site"
        site={view.site}
        draft={view.draft}
        onBack={() => setView(view.site ? { at: 'site', site: view.site } : { at: 'list' })}
        onPublished={(site) => {
          sites.again()
          setView({ at: 'site', site })
        }}
      />
    )
  if (view.at === 'site')
    return (
      <OneSite
        key={view.site.site}
        site={view.site}
        onOpenApp={onOpenApp}
        onChange={(site) => {
          sites.again()
          setView(site ? { at: 'site', site } : { at: 'list' })
        }}
        onVersion={() => setView({ at: 'publish', site: view.site })}
        onBack={() => setView({ at: 'list' })}
      />
    )
  return (
    <>
      <AppTop title="Sites" />
      <Page>
        <ReadView
          read={sites}
          shape="rows"
          empty={
            <NothingYet
              title="You have no sites yet"
              text="One page is enough. It lives on the chain, and no server can take it down."
            />
          }
        >
          {(own) => (
            <Rows label="Your sites">
              {own.map((site) => (
                <Row
                  key={site.site}
                  title={site.name}
                  line={site.key ? 'sealed: a .void address' : 'open to all'}
                  side={<small>{standingOf(site)}</small>}
                  onPress={() => setView({ at: 'site', site })}
                />
              ))}
            </Rows>
          )}
        </ReadView>
      </Page>
      <Foot>
        <Button wide kind="main" onClick={() => setView({ at: 'publish' })}>
          Put up a site
        </Button>
      </Foot>
    </>
  )
}

const standingOf = ({ entry, waiting, n }: OwnSite): string =>
  entry ? (waiting ? 'not announced' : `version ${n}`) : 'not on chain yet'

function addressLine({ entry, key, n }: OwnSite): string {
  if (!entry)
    return 'The network has not answered. If the site does not get there soon, take it off this list and put it up again.'
  if (key)
    return 'Give it to people who may read the site and write on its board. Your posting pocket pays for posts there.'
  return `It always opens the newest version. This is version ${n}.`
}

function leavingLine({ entry, key }: OwnSite): string {
  if (!entry) return 'If it reaches the chain after all, it stays there, and you cannot get back to it.'
  if (key) return 'It stays on the chain. Without its address nobody can open it again, not even you: copy it first.'
  return 'It stays on the chain, but you can no longer add new versions.'
}

interface OneSiteProps {
  site: OwnSite
  onOpenApp: (id: string) => boolean
  onVersion: () => void
  /** Called with null if the site was taken off the list. */
  onChange: (site: OwnSite | null) => void
  onBack: () => void
}

function OneSite({ site, onOpenApp, onVersion, onChange, onBack }: OneSiteProps) {
  const { entry, key, name, waiting } = site
  const address = entry && siteAddressOf(entry, key)
  const [isLeaving, setLeaving] = useState(false)
  const finish = useAction(async () => onChange(await announceVersion(site)))
  const forget = useAction(async () => {
    await forgetOwnSite(site)
    onChange(null)
  })
  return (
    <>
      <AppTop title={name} onBack={onBack} back="Your sites" />
      <Page>
        {waiting && (
          <Notice tone="warn" title={`Version ${waiting.n} is not announced yet.`}>
            <Button busy={finish.busy} onClick={finish.run}>
              Announce it
            </Button>
            <ErrorLine text={finish.error} />
          </Notice>
        )}
        <section className={styles.files}>
          <h2>{key && address ? 'Its address is its key' : 'Its address'}</h2>
          <p className={styles.address}>{address ?? 'It is not on chain yet.'}</p>
          <small>{addressLine(site)}</small>
          <Buttons>
            {address && <CopyButton text={address}>Copy</CopyButton>}
            {key && <Button onClick={() => onOpenApp('pocket')}>Posting pocket</Button>}
            <Button onClick={() => setLeaving(true)}>Remove from this list</Button>
          </Buttons>
        </section>
        {address && !key && <Feature address={address} name={name} />}
      </Page>
      <Foot>
        <Buttons>
          <Button wide disabled={!entry || (waiting !== null && !finish.error)} onClick={onVersion}>
            New version
          </Button>
          <Button
            wide
            kind="main"
            disabled={!address}
            onClick={() => address && announce('quenrix:open', { url: address, title: `⛓ ${name}` })}
          >
            Open
          </Button>
        </Buttons>
      </Foot>
      {isLeaving && (
        <Ask
          danger
          question={`Take ${name} off the list?`}
          line={leavingLine(site)}
          yes="Take it off"
          busy={forget.busy}
          error={forget.error}
          onYes={forget.run}
          onClose={() => setLeaving(false)}
        />
      )}
    </>
  )
}

/** Lets people who pick the network's featured sites put this site on everybody's start page, or take it off. */
function Feature({ address, name }: { address: string; name: string }) {
  const featured = useRead(address, async () => ((await checkFeaturer()) ? readFeaturedSites() : null))
  const isOn = featured.data?.some(({ url }) => url === address) ?? false
  const change = useAction(async () => {
    const others = (featured.data ?? []).filter(({ url }) => url !== address)
    await setFeaturedSites(isOn ? others : [...others, { url: address, title: name }])
    featured.again()
  })
  if (!featured.data) return null
  return (
    <section className={styles.files}>
      <h2>Start page</h2>
      <small>{counted(featured.data.length, 'site')} on everybody’s start page.</small>
      <ErrorLine text={change.error} />
      <Button busy={change.busy} onClick={change.run}>
        {isOn ? 'Remove it from the start page' : 'Show it on the start page'}
      </Button>
    </section>
  )
}
