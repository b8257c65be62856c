/*
 * Draws a sheet about the page in a tab, and writes to two places: the book for the user's own
 * name, and the list of installed sites for the home. The name waits for Save or the Enter key,
 * while the home button acts at once.
 */
import { useState } from 'react'
import { installSite, listInstalledSites, uninstallSite } from '#people/sites/installed-sites.ts'
import { parseSiteAddress } from '#people/sites/store/site-address.ts'
import { nameSite, siteNickname } from '#ui/browser/book.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Sheet } from '#ui/dialogs/dialog.tsx'
import { Notice } from '#ui/notice.tsx'
import type { BrowserTab } from '../windows/window.ts'
import styles from './browser-window.module.css'

/**
 * Shows the page's address, and lets the user name the page. A site on chain can also be put on the home, unless it is
 * a .void site.
 */
export function SiteInfoPanel({ tab, onClose }: { tab: BrowserTab; onClose: () => void }) {
  const url = tab.current ?? tab.url ?? ''
  const site = parseSiteAddress(url)
  const [name, setName] = useState(siteNickname(url) ?? '')
  // Looked up once, when the sheet opens; after that `toggle` keeps the flag in step. For a web
  // page there is no outpoint to compare with, so no installed address matches.
  const [isOnHome, setOnHome] = useState(() => listInstalledSites().some(({ address }) => address === site?.outpoint))
  const save = () => {
    nameSite(url, name)
    onClose()
  }
  // A new entry takes the name in the field, even if it has not been saved yet. If that is blank,
  // the tab's title is used without its leading sign: "⛓ Tea" becomes "Tea".
  const toggle = (address: string) => {
    if (isOnHome) uninstallSite(address)
    else installSite({ address, name: name.trim() || tab.title.replace(/^⛓ /, '') })
    setOnHome(!isOnHome)
  }
  return (
    <Sheet title={tab.title} onClose={onClose}>
      <p className={styles.whole}>{url}</p>
      {site?.key && (
        <Notice tone="warn">The address is the key: anyone who has it can read the site and write on its board.</Notice>
      )}
      <form
        onSubmit={(event) => {
          // Pressing Enter in the field ends up here and saves like the button outside the form.
          // Without this line the browser would load a page instead.
          event.preventDefault()
          save()
        }}
      >
        <Field
          label="Your name for it"
          hint="Only you see it."
          maxLength={60}
          placeholder={tab.title}
          value={name}
          onChange={setName}
        />
      </form>
      <Buttons>
        <CopyButton text={url}>Copy the address</CopyButton>
        {site && !site.key && (
          <Button onClick={() => toggle(site.outpoint)}>{isOnHome ? 'Remove from home' : 'Add to home'}</Button>
        )}
      </Buttons>
      <Button kind="main" wide onClick={save}>
        Save
      </Button>
    </Sheet>
  )
}
