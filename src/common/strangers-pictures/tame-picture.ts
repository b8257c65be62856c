// Small files that are too much for the page of everybody who sees them: 1 KB of SVG can hold it up for ever, and 50 KB of PNG
// unpack to a gigabyte.
import { request } from '../request.ts'
import { drawnOnce, shrunk } from './drawn-once.ts'
import { pixelsOf } from './loaded-picture.ts'

/** More than a phone's camera takes. */
const MOST_PIXELS = 50_000_000
/** What is larger than any screen is unpacked once, beside the page, and not again each time it is shown. */
const SCREEN_PIXELS = 8_300_000
const MOST_SVG_BYTES = 10_000_000
const MOST_KEPT = 500

/** An address at which no picture is: whoever shows it hears so. */
const NONE = 'data:,'

const looked = new Map<string, Promise<string>>()

/** An address that shows the picture and cannot change any more; one that fails when it is none, or would hold the page up. */
export function tamePicture(url: string): Promise<string> {
  const known = looked.get(url)
  if (known) return known
  for (const [oldest, address] of looked) {
    if (looked.size < MOST_KEPT) break
    looked.delete(oldest)
    // Whoever shows it has loaded it long ago.
    void address.then((text) => URL.revokeObjectURL(text))
  }
  const looking = look(url).catch(() => {
    // Nobody could see it: the next one who shows it asks again.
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
