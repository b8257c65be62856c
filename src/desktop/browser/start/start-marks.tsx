/*
 * Draws the bookmarks as a list of buttons, or nothing at all if there are none, so no empty list
 * is left on the start page.
 */
import { siteNickname } from '#ui/browser/book.ts'
import { SiteSign } from './site-sign.tsx'
import styles from './start.module.css'
import { useBook } from './use-book.ts'

/** The user's bookmarks on the start page. */
export function StartMarks({ onOpen }: { onOpen: (url: string, title: string) => void }) {
  const { marks } = useBook()
  if (marks.length === 0) return null
  return (
    <ul aria-label="Bookmarks" className={styles.marks}>
      {marks.map(({ url, title }) => {
        // The same name goes to the sign, the label and `onOpen`, so the letter on the sign fits
        // the name beside it.
        const name = siteNickname(url) ?? title
        return (
          <li key={url}>
            <button type="button" title={url} onClick={() => onOpen(url, name)}>
              <SiteSign url={url} title={name} />
              <span>{name}</span>
            </button>
          </li>
        )
      })}
    </ul>
  )
}
