/**
 * Opens a web address outside the app, at once: Safari opens a tab only while the tap is fresh, and a page that leaves
 * instead takes the wallet with it.
 */
export function openExternalUrl(url: string): void {
  if (/^https?:\/\//i.test(url)) window.open(url, '_blank', 'noopener,noreferrer')
}
