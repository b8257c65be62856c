/*
 * Renders the home page of one app, found by its id. The texts come from APP_PAGES, and an id
 * without an entry gets a short notice instead. The button hands the page's id to the caller
 * through onOpenApp; without that callback, a click does nothing.
 */
import { useState } from 'react'
import { randomBytes } from '#common/random.ts'
import { Page } from '../frame/app-frame.tsx'
import styles from './app-page.module.css'
import { APP_PAGES, hasAppPage } from './app-pages.ts'

interface AppPageProps {
  id: string
  onOpenApp?: (id: string) => void
}

/** Returns a random number of visitors for the page to show, from 1,000 to 90,999. */
function visitorNumber(): number {
  // Three bytes make a 24-bit number, and the remainder keeps it below 90,000: the bytes 1, 2 and
  // 3 give 66,051, so the visitor is number 67,051.
  const [a = 0, b = 0, c = 0] = randomBytes(3)
  return 1000 + (((a << 16) | (b << 8) | c) % 90_000)
}

/** A home page about an app, in the style of the early web. */
export default function AppPage({ id, onOpenApp }: AppPageProps) {
  // Passed as a function, so the number is drawn once per mount and stays the same when the page
  // renders again, even with another id.
  const [visitor] = useState(visitorNumber)
  const page = hasAppPage(id) ? APP_PAGES[id] : undefined
  if (!page)
    return (
      <Page>
        <p className={styles.none}>No page for that.</p>
      </Page>
    )
  const { name, era, tagline, blurb, features, fine } = page
  return (
    <div className={`${styles.page} ${styles[era]}`}>
      <header>
        <h2>{name}</h2>
        <p>{tagline}</p>
        <button type="button" onClick={() => onOpenApp?.(page.id)}>
          Open {name}
        </button>
      </header>
      <article>
        {blurb.map((paragraph) => (
          <p key={paragraph}>{paragraph}</p>
        ))}
        <h3>What it does</h3>
        <ul>
          {features.map((feature) => (
            <li key={feature}>{feature}</li>
          ))}
        </ul>
        {fine && <small>{fine}</small>}
        <small>
          This is the page. The application runs on your machine, in the wallet, signed in because your wallet is open.
        </small>
      </article>
      <footer>
        <p>
          You are visitor number <b>{visitor.toLocaleString()}</b>
        </p>
        <p>Best viewed in the Quenrix browser</p>
      </footer>
    </div>
  )
}
