// The ads on the city's screens and banners: what people have booked for this minute, and the network's own.
import { deadline } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { either, listOf, maybe, number, orNull, record, type Shape, text } from '#common/shape.ts'
import { chainPictureUrl } from '#people/pictures/references.ts'
import { bodyOf, readerAnswer } from '#reader/answer.ts'

const SHAPES = ['banner', 'square', 'billboard'] as const
type AdShape = (typeof SHAPES)[number]

export interface OasisAd {
  key: string
  image: string
  /** The web page that the ad leads to; null if it leads to none. */
  url: string | null
  alt: string
  booked: boolean
  /** Only booked ads have a shape. The network's own ads fit everywhere. */
  shape?: AdShape
}

const ALT_MAX = 80
const WAIT_MS = 10_000

const DATA = /^data:image\/(png|jpe?g|gif|webp);base64,/i
const PATH = /^\/[\w./-]*$/
const INSCRIPTION = /^(?:ord:)?([0-9a-f]{64})[_.i](\d+)$/i

/**
 * Returns the URL of an ad's picture. Returns null unless the picture is on chain, on the reader or in a data URL: any
 * other host would learn who visits the city.
 */
export function adPictureUrl(image: string): string | null {
  const reference = image.trim().replace(hosts.reader, '')
  if (DATA.test(reference)) return reference
  if (PATH.test(reference) && !reference.includes('..')) return hosts.reader.replace(/\/+$/, '') + reference
  const [, txid, output] = INSCRIPTION.exec(reference) ?? []
  // `chainPictureUrl` reads "b://…", the form in which booked ads name their picture.
  return txid ? `${hosts.content[0]}/content/${txid.toLowerCase()}_${output}` : chainPictureUrl(reference)
}

const httpUrlOrNull = (url: string | undefined): string | null =>
  url !== undefined && /^https?:\/\/\S+$/i.test(url) ? url : null

const shown = { image: text, url: maybe(text), alt: maybe(text) }
const Current = record({ showing: orNull(record({ txid: text, ...shown })) })
const House = record({ ads: listOf(record({ id: either(text, number), ...shown })) })

/** Returns null if reading fails, because ads are not important enough for an error message. */
async function read<Value>(path: string, shape: Shape<Value>): Promise<Value | null> {
  try {
    return bodyOf(await readerAnswer(path, { signal: deadline(WAIT_MS), first: true }), shape)
  } catch {
    return null
  }
}

function adOf(key: string, { image, url, alt = '' }: { image: string; url?: string; alt?: string }): OasisAd[] {
  const picture = adPictureUrl(image)
  return picture ? [{ key, image: picture, url: httpUrlOrNull(url), alt: alt.slice(0, ALT_MAX), booked: false }] : []
}

export async function loadOasisAds(): Promise<OasisAd[]> {
  const booked = SHAPES.map(async (shape) => {
    const { showing } = (await read(`/api/ads/current/${shape}`, Current)) ?? {}
    return showing ? adOf(`ad:${showing.txid}`, showing).map((ad) => ({ ...ad, booked: true, shape })) : []
  })
  const [house, ...paid] = await Promise.all([read('/api/house-ads', House), ...booked])
  return adCycle(
    paid.flat(),
    (house?.ads ?? []).flatMap((ad) => adOf(`house:${ad.id}`, ad)),
  )
}

/** The order in which ads take turns: the paid ones come twice. */
export function adCycle<Ad extends { key: string }>(booked: readonly Ad[], house: readonly Ad[]): Ad[] {
  const seen = new Set<string>()
  const once = (ads: readonly Ad[]) => ads.filter(({ key }) => !seen.has(key) && seen.add(key))
  const first = once(booked)
  return [...first, ...once(house), ...first]
}
