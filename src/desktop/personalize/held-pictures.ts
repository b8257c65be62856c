// Finds pictures on chain that the user holds, for the wallpaper and for the mascot on the taskbar.
import { contentUrl } from '#people/pictures/references.ts'

export interface HeldPicture {
  url: string
  name: string
}

const MOST = 48

/** Returns an empty list if the wallet cannot be read. */
export async function heldPictures(): Promise<HeldPicture[]> {
  const { ordinals } = await window.quenrix.wallet.state().catch(() => ({ ordinals: [] }))
  const found = new Map<string, string>()
  for (const { contentType, contentUrl: given, outpoint, name } of ordinals) {
    if (found.size === MOST) break
    if (!contentType?.startsWith('image/') || contentType.includes('svg')) continue
    const url = given?.startsWith('https:') ? given : contentUrl(outpoint)
    if (url && !found.has(url)) found.set(url, name || 'a picture you hold')
  }
  return [...found].map(([url, name]) => ({ url, name }))
}
