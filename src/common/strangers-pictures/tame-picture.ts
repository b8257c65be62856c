// Makes strangers' pictures safe to show. Even a small file can be too much for the page of everybody who sees it: 1 KB
// of SVG can freeze the page for ever, and 50 KB of PNG can unpack to a gigabyte.
import { request } from '../request.ts'
import { drawnOnce, shrunk } from './drawn-once.ts'
import { pixelsOf } from './loaded-picture.ts'

/** Pictures with more pixels are not shown. Hardly any phone's camera takes larger ones. */
const MOST_PIXELS = 50_000_000
/**
 * A picture with more pixels than a large screen is shrunk once, so that it is not unpacked in full each time it is
 * shown.
 */
const SCREEN_PIXELS = 8_300_000
const MOST_SVG_BYTES = 10_000_000
const MOST_KEPT = 500

/** An address that fails to load, for pictures that must not be shown. */
const NONE = 'data:,'

const looked = new Map<string, Promise<string>>()

/**
 * Returns an address that shows the picture as it was when the app loaded it, even if the file at `url` changes later.
 * If there is no picture, or it would freeze the page, the address fails to load.
 */
export function tamePicture(url: string): Promise<string> {
  const known = looked.get(url)
  if (known) return known
  for (const [oldest, address] of looked) {
    if (looked.size < MOST_KEPT) break
    looked.delete(oldest)
    // The address can be given up: the screens that use it have loaded the picture long ago.
    void address.then((text) => URL.revokeObjectURL(text))
  }
  const looking = look(url).catch(() => {
    // The picture could not be read. The next screen that shows it tries again.
    looked.delete(url)
    return NONE
  })
  looked.set(url, looking)
  return looking
}

async function look(url: string): Promise<string> {
  const answer = await request(url)
  if (!answer.ok) throw new Error(`${answer.status}`)
  const file = await answer.blob()
  const picture = /svg/i.test(file.type) ? await pixelsOfSvg(file) : file
  if (!picture) return NONE
  const address = URL.createObjectURL(picture)
  const pixels = await pixelsOf(address)
  if (pixels <= SCREEN_PIXELS) return address
  URL.revokeObjectURL(address)
  const smaller = pixels > MOST_PIXELS ? null : await shrunk(file, Math.sqrt(SCREEN_PIXELS / pixels))
  return smaller ? URL.createObjectURL(smaller) : NONE
}

const pixelsOfSvg = async (file: Blob): Promise<Blob | null> =>
  file.size > MOST_SVG_BYTES ? null : drawnOnce(await file.text(), SCREEN_PIXELS)
