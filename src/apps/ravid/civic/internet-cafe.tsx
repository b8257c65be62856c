/*
 * Offers three ways to a website: an address typed by hand, the network's own sites, and the sites
 * listed on the network. All three end in `openPage` with an address and a title, and two buttons
 * lead to apps through `openApp`. Typed text passes through `typedSite` first, while the other two
 * lists already hold full addresses. Only the listed sites are requested; the rest is there from
 * the first render.
 */
import { type CSSProperties, useState } from 'react'
import { hosts } from '#common/hosts.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { AppGlyph } from '#ui/icons/app-glyph.tsx'
import { hasAppIcon } from '#ui/icons/app-icon.tsx'
import { useRead } from '#ui/use-read.ts'
import styles from './civic.module.css'
import type { CivicLinks } from './civic-dialog.tsx'
import { readSites } from './reading.ts'
import { typedSite } from './typed-site.ts'

/** The network's own sites. The icon of `app` is shown on each screen. */
const ownSites = () => [
  { app: 'morvik', name: 'Morvik', url: hosts.socialSite, lit: '#6fe3f0' },
  { app: 'varnok', name: 'Varnok', url: hosts.chatSite, lit: '#8ee89a' },
  { app: 'wallet', name: 'Quenrix', url: hosts.productSite, lit: '#ffe08a' },
  { app: 'sumaris', name: 'Sumaris', url: `${hosts.socialSite}/sumaris`, lit: '#c39bff' },
  { app: 'vote', name: 'Pravel', url: `${hosts.reader}/pravel`, lit: '#6fe3f0' },
  { app: 'halls', name: 'Rur Idezo', url: `${hosts.productSite}halls.html`, lit: '#8ee89a' },
]

export function InternetCafe({ openPage, openApp }: CivicLinks) {
  // Kept as typed, and read only when the form is submitted, so a half-written address is not
  // reported as wrong.
  const [typed, setTyped] = useState('')
  // Changes only on submit, so a message stays under the field while the text is being corrected.
  const [error, setError] = useState<string | null>(null)
  // Until the sites arrive, the list is empty and its heading is left out. The same happens if
  // reading fails, so the other parts of the cafe work without it.
  const { data: listed = [] } = useRead('sites', readSites)
  return (
    <>
      <section>
        <form
          className={styles.go}
          onSubmit={(event) => {
            // Without this, the browser would submit the form itself and load the page anew.
            event.preventDefault()
            const site = typedSite(typed)
            setError(site && 'wrong' in site ? site.wrong : null)
            if (site && 'open' in site) openPage(site.open, site.title)
          }}
        >
          <Field
            hideLabel
            label="A website's address"
            placeholder="A website's address, or a name.vyk"
            inputMode="url"
            autoCapitalize="off"
            spellCheck={false}
            value={typed}
            error={error}
            onChange={setTyped}
          />
          <Button kind="main" type="submit">
            Go
          </Button>
        </form>
      </section>
      <section>
        <h3>The network's own</h3>
        <div className={styles.screens}>
          {ownSites().map(({ app, name, url, lit }) => (
            <button
              key={app}
              type="button"
              style={{ '--lit': lit } as CSSProperties}
              onClick={() => openPage(url, name)}
            >
              <span className={styles.screen}>
                <AppGlyph entry={{ id: app, name, glyph: hasAppIcon(app) ? '' : `img:./brand/${app}-icon.png` }} />
              </span>
              {name}
            </button>
          ))}
        </div>
      </section>
      <section>
        {listed.length > 0 && (
          <>
            <h3>Listed on the network</h3>
            <div className={styles.pills}>
              {listed.map(({ name, url }) => (
                <Pill key={`${name} ${url}`} onClick={() => openPage(url, name)}>
                  {name}
                </Pill>
              ))}
            </div>
          </>
        )}
        <Buttons>
          <Button onClick={() => openApp('directory')}>Open Quenrix's Browser</Button>
          <Button onClick={() => openApp('void')}>Your sites on chain</Button>
        </Buttons>
      </section>
    </>
  )
}
