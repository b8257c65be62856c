import { openExternalUrl } from '#ui/open-external.ts'
import styles from './bulk.module.css'
import { type ExplorerLink, type ExplorerTarget, explorerLinksOf } from './explorer-links.ts'

const LETTERS: Readonly<Record<ExplorerLink['key'], string>> = { woc: 'W', gorilla: 'G', onesat: '1' }

/** One button for each outside service that has a page about this item. */
export const ExplorerButtons = ({ target }: { target: ExplorerTarget }) =>
  explorerLinksOf(target).map(({ key, label, url }) => (
    <button
      key={url}
      type="button"
      className={styles.explorer}
      title={`Open in ${label}`}
      onClick={(event) => {
        // Keep the press from the row around this button, which may open something itself.
        event.stopPropagation()
        openExternalUrl(url)
      }}
    >
      <span aria-hidden="true">{LETTERS[key]}</span>
    </button>
  ))
