/** Opens a web page that the user asked for, in a browser where the page can ask to use the wallet. */
export async function openPage(address: string): Promise<void> {
  const { openSite } = await import('#facade/browser/browser.ts')
  await openSite(address)
}

/** Opens a page of the town game over the whole screen. */
export async function openTownGame(address: string): Promise<void> {
  const { openBrevhold } = await import('#facade/browser/browser.ts')
  await openBrevhold(address)
}
