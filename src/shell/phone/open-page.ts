/** Opens a web page that the user asked for, where it can use the wallet with their leave. */
export async function openPage(address: string): Promise<void> {
  const { openSite } = await import('#facade/browser/browser.ts')
  await openSite(address)
}

/** Opens a page of the town game over the whole screen. */
export async function openTownGame(address: string): Promise<void> {
  const { openBrevhold } = await import('#facade/browser/browser.ts')
  await openBrevhold(address)
}

/** Takes the links that the phone opened the app with; the last one is what the user is waiting for. */
export async function openLaunchLinks(): Promise<void> {
  const links = window.__quenrixOpen ?? []
  window.__quenrixOpen = []
  const link = links.findLast((one) => /^https?:/i.test(one))
  if (link) await openPage(link)
}
