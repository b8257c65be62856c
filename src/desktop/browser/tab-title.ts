import { siteNickname } from '#ui/browser/book.ts'
import type { BrowserTab } from '../windows/window.ts'

/** Returns the user's own name for the tab's page or, if there is none, the page's title. */
export function tabTitle({ current, url, title }: BrowserTab): string {
  const address = current ?? url
  return (address && siteNickname(address)) || title
}
