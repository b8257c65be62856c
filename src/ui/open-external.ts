/** Opens a web address outside the app. */
export function openExternalUrl(url: string): void {
  try {
    void window.quenrix.app.openExternal(url)
  } catch {
    // A page without the wallet behind it.
    window.open(url, '_blank', 'noopener,noreferrer')
  }
}
