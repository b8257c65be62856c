import { toggleBookmark } from '#ui/browser/book.ts'
import { IconButton } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import type { BrowserTab } from '../windows/window.ts'
import styles from './browser-window.module.css'
import { useBook } from './start/use-book.ts'

/** Bookmarks the tab's page, or removes the bookmark. */
export function BookmarkStar({ tab }: { tab: BrowserTab | undefined }) {
  const { marks } = useBook()
  const url = tab?.current ?? tab?.url
  const isMarked = marks.some((mark) => mark.url === url)
  return (
    <IconButton
      label={isMarked ? 'Remove the bookmark' : 'Bookmark this page'}
      aria-pressed={isMarked}
      disabled={!url}
      className={isMarked ? styles.marked : undefined}
      onClick={() => url && toggleBookmark(url, tab?.title ?? url)}
    >
      <Icon name="star" size={20} />
    </IconButton>
  )
}
