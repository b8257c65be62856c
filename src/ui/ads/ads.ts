// Reads the ad that the network shows at the moment.
import { deadline } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { maybe, or, orNull, type Read, record, type Shape, text } from '#common/shape.ts'
import { postPictureUrl } from '#people/pictures/references.ts'
import { readerAnswer } from '#reader/answer.ts'

const Ad = record({
  txid: maybe(text),
  url: maybe(text),
  alt: maybe(text),
  image: maybe(text),
  html: maybe(text),
  text: maybe(text),
})
export type Ad = Read<typeof Ad>

const anyNumber: Shape<number> = (value) => Number(value) || 0
const Showing = record({ showing: orNull(Ad), changesIn: or(anyNumber, 0) })

type AdShape = 'banner' | 'square'

/**
 * Reads the current ad, and in how many seconds to ask again. The ad is null if there is none, or if it could not be
 * read.
 */
export async function readAd(shape: AdShape): Promise<{ ad: Ad | null; again: number }> {
  try {
    const { body } = await readerAnswer(`/api/ads/current/${shape}`, { signal: deadline(12_000) })
    const read = Showing(body)
    if (typeof read === 'symbol') return { ad: null, again: 60 }
    return { ad: read.showing, again: Math.min(600, Math.max(15, read.changesIn || 60)) }
  } catch {
    return { ad: null, again: 120 }
  }
}

type AdContent = { kind: 'page' | 'picture'; address: string } | { kind: 'text'; text: string }

/**
 * Returns what to show of an ad: its web page, its picture or its text. Set `runsPages` to false on devices where a
 * framed page could stall the whole app.
 */
export function adContent(ad: Ad, runsPages: boolean): AdContent {
  const page = ad.html && /^[0-9a-f]{64}_\d+$/i.test(ad.html) ? `${hosts.content[0]}/content/${ad.html}` : null
  if (page && runsPages) return { kind: 'page', address: page }
  const picture = postPictureUrl(ad.image)
  if (picture) return { kind: 'picture', address: picture }
  return { kind: 'text', text: ad.text || ad.alt || ad.url || '' }
}

/**
 * Where a press on the ad leads: to the network, which counts the press and sends the user on, or straight to the ad's
 * own address. Null if the ad names neither.
 */
export const adLink = ({ txid, url }: Ad): string | null =>
  txid && /^[0-9a-f]{64}$/i.test(txid)
    ? `${hosts.reader}/api/ads/go/${txid}`
    : url && /^https:\/\//.test(url)
      ? url
      : null
