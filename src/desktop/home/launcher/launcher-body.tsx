import type { AppEntry } from '#apps/app.ts'
import { appOfWindow } from '#apps/apps.ts'
import { announce } from '#common/events.ts'
import { Icon } from '#ui/icon.tsx'
import { AppGlyph } from '#ui/icons/app-glyph.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import { SiteMark, Unread } from '../catalogue/glyph.tsx'
import { useDesk } from '../desk.ts'
import { changeLayout, closeLauncher, useHome } from '../home.ts'
import { addToHome, isInstalledItem, isOnHome, takeOffHome } from '../layout/layout.ts'
import { FeaturedStrip } from './featured-strip.tsx'
import { asksForTerminal, launcherGroups } from './groups.ts'
import styles from './launcher.module.css'
import { type Owned, useOwned } from './owned.ts'

const MOST_OWNED = 24

/**
 * Shows the featured apps, then the apps by what they are for. During a search, shows what was found: apps, then the
 * user's own names and pictures.
 */
export function LauncherBody() {
  const { catalogue, opener } = useDesk()
  const { layout, search } = useHome()
  const owned = useOwned()
  const query = search.trim().toLowerCase()
  const groups = launcherGroups(catalogue, layout, query)
  const yours =
    query && owned ? owned.filter(({ label }) => label.toLowerCase().includes(query)).slice(0, MOST_OWNED) : []
  const terminal = asksForTerminal(query) && appOfWindow('terminal') !== undefined

  const found = groups.reduce((sum, { items }) => sum + items.length, yours.length + (terminal ? 1 : 0))

  const open = (entry: AppEntry) => {
    closeLauncher()
    opener.launchEntry(entry)
  }
  const openOwned = ({ picture }: Owned) => {
    closeLauncher()
    if (picture) openExternalUrl(picture)
    else opener.launchId('names')
  }

  return (
    <div className={styles.found}>
      {query === '' && <FeaturedStrip onOpen={open} />}
      {terminal && (
        <ul className={styles.apps}>
          <li>
            <button
              type="button"
              title="a prompt, and everything a command away"
              onClick={() => {
                closeLauncher()
                announce('quenrix:open-terminal')
              }}
            >
              <span aria-hidden="true" className={styles.prompt}>
                ▮
              </span>
              Terminal
            </button>
          </li>
        </ul>
      )}
      {groups.map(({ id, name, about, items }) => (
        <section key={id} aria-label={name}>
          <hgroup>
            <h2>{name}</h2> <small>{about}</small>
          </hgroup>
          <ul className={`${styles.apps} ${styles.told}`}>
            {items.map((entry) => (
              <Item key={entry.id} entry={entry} isOn={isOnHome(layout, entry.id)} onOpen={open} />
            ))}
          </ul>
        </section>
      ))}
      {yours.length > 0 && (
        <section aria-label="Yours">
          <hgroup>
            <h2>Yours</h2> <small>names and pictures you hold</small>
          </hgroup>
          <ul className={styles.owned}>
            {yours.map((one, at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: two of them may have everything in common
              <li key={at}>
                <button type="button" onClick={() => openOwned(one)}>
                  {one.picture ? <StrangersPicture src={one.picture} alt="" loading="lazy" /> : <em>{one.kind}</em>}
                  {one.label}
                </button>
              </li>
            ))}
          </ul>
        </section>
      )}
      {query !== '' && (
        <p role="status" className={found > 0 ? 'unseen' : styles.nothing}>
          {found > 0
            ? `${found} found`
            : owned
              ? `nothing called “${search}” on this machine`
              : 'looking through your names and pictures…'}
        </p>
      )}
    </div>
  )
}

interface ItemProps {
  entry: AppEntry
  isOn: boolean
  onOpen: (entry: AppEntry) => void
}

function Item({ entry, isOn, onOpen }: ItemProps) {
  const { phone } = useDesk()
  const { id, name, note, group } = entry
  const place = phone ? 'home' : 'desktop'
  return (
    <li>
      <button type="button" title={note} onClick={() => onOpen(entry)}>
        <span className={styles.glyph}>
          <AppGlyph entry={entry} />
          {group === 'site' && <SiteMark />}
        </span>
        <span>
          {name}
          <small aria-hidden="true">{note}</small>
        </span>
        <Unread entry={entry} />
      </button>
      {!isInstalledItem(id) && id !== 'allapps' && (
        <button
          type="button"
          data-on={isOn || undefined}
          title={isOn ? `On your ${place}: take it off` : `Put it on your ${place}`}
          aria-label={isOn ? `Take ${name} off your ${place}` : `Put ${name} on your ${place}`}
          onClick={() => changeLayout((layout) => (isOn ? takeOffHome(layout, id) : addToHome(layout, id)))}
        >
          <Icon name={isOn ? 'done' : 'add'} size={16} />
        </button>
      )}
    </li>
  )
}
