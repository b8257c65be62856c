import { siteNickname } from '#ui/browser/book.ts'
import type { BrowserTab } from '../windows/window.ts'

/** What the user calls the tab's page, else what the page calls itself. */
export function tabTitle({ current, url, title }: BrowserTab): string {
  const address = current ?? url
  return (address && siteNickname(address)) || title
}
