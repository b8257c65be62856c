import { type KeyboardEvent, useCallback, useMemo } from 'react'
import type { AppEntry } from '#apps/app.ts'
import { Button, IconButton } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { useChat } from '../../chat/chat.ts'
import { useWindows } from '../../windows/open-windows.ts'
import { topWindow } from '../../windows/window-list.ts'
import { homeIcons } from '../catalogue/catalogue.ts'
import icons from '../catalogue/icon.module.css'
import { useDesk } from '../desk.ts'
import { arrange, openLauncher, setSearch, useHome } from '../home.ts'
import { FeaturedStrip } from '../launcher/featured-strip.tsx'
import { LauncherBody } from '../launcher/launcher-body.tsx'
import { useOpenFound } from '../launcher/use-open-found.ts'
import { SearchBox } from '../search-box.tsx'
import { Arranging } from './arranging.tsx'
import { HomeIcon } from './home-icon.tsx'
import styles from './phone-home.module.css'

/** The phone's home: a search for apps, names and pictures, the featured apps, and the user's own apps. */
export function PhoneHome() {
  const { catalogue, look, opener } = useDesk()
  const windows = useWindows()
  const { layout, search, launcher, recents, arranging, folder } = useHome()
  const entries = useMemo(() => homeIcons(layout, catalogue), [layout, catalogue])
  const isInFront = !topWindow(windows)
  const isChatOpen = useChat((chat) => chat.open)
  const isSearching = search.trim() !== '' && !launcher

  const open = useCallback(
    (entry: AppEntry) => {
      setSearch('')
      opener.launchEntry(entry)
    },
    [opener],
  )
  const openFound = useOpenFound()
  const onKeyDown = ({ key }: KeyboardEvent) => {
    if (key === 'Enter') openFound()
    if (key === 'Escape') setSearch('')
  }
  const text = launcher ? '' : search

  return (
    // While an app or the chat is open, the home screen behind can't get the focus, and screen readers skip it.
    <section
      aria-label="Home"
      className={styles.home}
      data-behind={recents !== null || undefined}
      inert={!isInFront || isChatOpen}
    >
      <SearchBox
        label="search every app, names, pictures"
        placeholder="search every app, names, pictures"
        value={text}
        onChange={setSearch}
        onKeyDown={onKeyDown}
        after={
          text !== '' && (
            <IconButton label="clear the search" onClick={() => setSearch('')}>
              <Icon name="close" size={16} />
            </IconButton>
          )
        }
      />
      {isSearching ? (
        <div className={styles.found}>
          <LauncherBody />
        </div>
      ) : (
        <>
          <FeaturedStrip sky bare={!look.legend} onOpen={open} />
          <section aria-label="Your apps">
            {look.legend && (
              <hgroup className={`${styles.heading} ${icons.onSky}`}>
                <h2>Your apps</h2>{' '}
                <small>
                  {arranging ? 'tap one, then move it or put it in a folder' : 'add or take off any in All apps'}
                </small>
              </hgroup>
            )}
            <ul className={icons.grid}>
              {entries.map((entry) => (
                <li key={entry.id}>
                  <HomeIcon
                    entry={entry}
                    arranging={arranging !== null}
                    picked={arranging?.picked === entry.id}
                    onOpen={open}
                  />
                </li>
              ))}
            </ul>
            {!arranging && (
              <Button kind="quiet" className={`${styles.arrange} ${icons.onSky}`} onClick={() => arrange()}>
                Arrange apps and folders
              </Button>
            )}
          </section>
        </>
      )}
      {isInFront && !isSearching && !launcher && recents === null && !arranging && !folder && (
        <button type="button" className={`${styles.allApps} ${icons.onSky}`} onClick={() => openLauncher()}>
          <Icon name="fold" size={16} />
          All apps
        </button>
      )}
      {isInFront && !isSearching && !launcher && <Arranging />}
    </section>
  )
}
