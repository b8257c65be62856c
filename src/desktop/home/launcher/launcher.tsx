import { type KeyboardEvent, useEffect, useId, useRef } from 'react'
import { IconButton } from '#ui/controls/button.tsx'
import { Modal } from '#ui/dialogs/modal.tsx'
import { Icon } from '#ui/icon.tsx'
import { useDesk } from '../desk.ts'
import { closeLauncher, setSearch, useHome } from '../home.ts'
import { SearchBox } from '../search-box.tsx'
import styles from './launcher.module.css'
import { LauncherBody } from './launcher-body.tsx'
import { useOpenFound } from './use-open-found.ts'

/** The dialog "All apps", on top of the home and the windows. */
export function Launcher() {
  const { phone } = useDesk()
  const { search } = useHome()
  const openFound = useOpenFound()
  const title = useId()
  const box = useRef<HTMLInputElement>(null)
  // On a phone, leave the focus where it is: the keyboard would cover the apps.
  useEffect(() => {
    if (!phone) box.current?.focus()
  }, [phone])
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter') return
    event.preventDefault()
    openFound()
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
