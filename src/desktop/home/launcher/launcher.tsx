import { type KeyboardEvent, useEffect, useId, useRef } from 'react'
import { IconButton } from '#ui/controls/button.tsx'
import { Modal } from '#ui/dialogs/modal.tsx'
import { Icon } from '#ui/icon.tsx'
import { useDesk } from '../desk.ts'
import { closeLauncher, setSearch, useHome } from '../home.ts'
import { SearchBox } from '../search-box.tsx'
import { runSearchWord } from '../search-word.ts'
import { launcherGroups, meantBy } from './groups.ts'
import styles from './launcher.module.css'
import { LauncherBody } from './launcher-body.tsx'

/** All apps, over everything else. */
export function Launcher() {
  const { phone, catalogue, opener } = useDesk()
  const { search, layout } = useHome()
  const title = useId()
  const box = useRef<HTMLInputElement>(null)
  // On a phone the keyboard would cover what the user came to see.
  useEffect(() => {
    if (!phone) box.current?.focus()
  }, [phone])
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter') return
    event.preventDefault()
    const query = search.trim().toLowerCase()
    const entry = query && !runSearchWord(search) && meantBy(query, launcherGroups(catalogue, layout, query))
    if (!entry) return
    closeLauncher()
    opener.launchEntry(entry)
  }
  return (
    <Modal
      labelledBy={title}
      busy={false}
      onClose={closeLauncher}
      className={`${phone ? styles.onPhone : styles.onDesk}`}
    >
      <div data-retro="panel" className={styles.sheet}>
        <header>
          <h1 id={title}>All apps</h1>
          <IconButton label="Close" onClick={closeLauncher}>
            <Icon name="close" size={20} />
          </IconButton>
        </header>
        <SearchBox
          ref={box}
          label="Find an app"
          placeholder="find an app, a name, a picture"
          value={search}
          onChange={setSearch}
          onKeyDown={onKeyDown}
        />
        <LauncherBody />
      </div>
    </Modal>
  )
}
