/**
 * Opens a web page that the user asked for: over the app, where the page can ask to use the wallet, or in a new tab if
 * the app runs in a browser.
 */
export async function openPage(address: string): Promise<void> {
  const { openSite } = await import('#facade/browser/browser.ts')
  await openSite(address)
}

/** Opens a page of the town game over the whole screen, or in a new tab if the app runs in a browser. */
export async function openTownGame(address: string): Promise<void> {
  const { openBrevhold } = await import('#facade/browser/browser.ts')
  await openBrevhold(address)
}
