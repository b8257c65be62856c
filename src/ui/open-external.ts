import { openTab } from '#phone/open-tab.ts'

/** Opens a web address outside the app; anything else is left alone. */
export function openExternalUrl(url: string): void {
  if (/^https?:\/\//i.test(url)) openTab(url)
}
