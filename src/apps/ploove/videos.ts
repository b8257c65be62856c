// Videos: inscriptions from the network's feed, and those that the user holds.
import { Failure, messageOf } from '#common/errors.ts'
import { joined } from '#common/paying/joined.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { authorName, type FeedPost, partsOf, readFeed } from '#people/feed/feed.ts'
import { type OrdinalForSale, readOrdinalsForSale } from '#people/market/ordinals.ts'
import { oncePerFile } from '#people/pictures/once-per-file.ts'
import { communityClient } from '#people/reader/community.ts'
import { outpointKey } from '#pieces/facts/keys.ts'
import { inscribeMedia } from '#pieces/media/inscribe-media.ts'
import { madeObjectUrls } from '#pieces/media/made.ts'
import { mediaContentUrls, mediaHeld } from '#pieces/media/media-items.ts'
import type { PlayerItem } from '#ui/player/player-item.ts'

export interface Video {
  /** The outpoint where the video was inscribed. */
  origin: string
  title: string
  about: string
  /** The addresses where the video's file can be read, in the order in which to try them. */
  urls: readonly string[]
  /** In bytes; null if unknown. */
  size: number | null
  /** The post that announced the video; null if none was found. Only the newest posts are read. */
  post: FeedPost | null
}

const APP = 'ploove'
const READ_MAX = 150
const OUTPOINT = /^[0-9a-f]{64}_\d+$/
const client = communityClient({ tag: APP })

/**
 * The video of a post; an empty list if the post names no inscription. Strangers write the posts, so nothing is fetched
 * from other addresses.
 */
export function videoOf(post: FeedPost): Video[] {
  const origin = outpointKey(post.image)
  if (!OUTPOINT.test(origin)) return []
  const { title, text } = partsOf(post.body)
  const own = madeObjectUrls.get(origin)
  return [{ origin, title, about: text, urls: [...(own ? [own] : []), ...mediaContentUrls(origin)], size: null, post }]
}

/** The newest first. */
export async function readVideos(): Promise<Video[]> {
  try {
    return (await readFeed(null, READ_MAX, APP)).flatMap(videoOf)
  } catch (cause) {
    throw new Failure('busy', 'The videos could not be read. Nothing is lost: they are on chain.', { cause })
  }
}

/**
 * The videos that the wallets hold. If the feed lists one of them, its title, text, addresses and post come from there.
 */
export function videosHeld(state: WalletState | undefined, told: readonly Video[]): Video[] {
  const posts = new Map(told.map((video) => [video.origin, video]))
  return mediaHeld(state).flatMap(({ kind, key, name, urls, size = null, origin = key }) =>
    kind === 'video' ? [{ title: name, about: '', post: null, urls, ...posts.get(origin), origin, size }] : [],
  )
}

export const toPlayerItem = ({ origin, title, urls, post }: Video): PlayerItem => ({
  key: origin,
  origin,
  name: title,
  urls,
  kind: 'video',
  by: post && !post.anon ? authorName(post) : null,
})

/** The videos that were announced from here. The feed may not list them yet. */
const toldNow = new Set<string>()

/**
 * Whether nobody seems to have announced the video: none of the newest posts shows it, and it was not announced from
 * here.
 */
export const isUntold = ({ post, origin }: Video): boolean => !post && !toldNow.has(origin)

async function announceVideo({ origin, title, about }: Pick<Video, 'origin' | 'title' | 'about'>): Promise<void> {
  if (toldNow.has(origin)) return
  const b = [title.trim(), about.trim()].filter(Boolean).join('\n\n')
  await client.postSponsored('post', { p: 'morvik-post', b, img: origin })
  toldNow.add(origin)
}

/**
 * Announces a video on chain, only once: uploading it again while the first upload is running must not list it twice,
 * even under another title.
 */
export const tellOf = joined(announceVideo, { wishOf: ([{ origin }]) => origin })

export interface Upload {
  file: File
  title: string
  about: string
}

const putOnChain = oncePerFile(
  'video',
  async (file: File, name: string, onStep) => (await inscribeMedia(file, { name, scope: 'public' }, onStep)).key,
)

/**
 * Puts a video on chain and then announces it. If the announcement fails, the video is already paid for, and the user
 * finds it among their own.
 */
export async function putUp({ file, title, about }: Upload, onProgress: (step: string) => void): Promise<void> {
  const origin = await putOnChain(file, title, onProgress)
  onProgress('Telling the network of it…')
  await tellOf({ origin, title, about }).catch((cause) => {
    const text = `It is on chain and yours, but it could not be announced: ${messageOf(cause)} Try again under Yours.`
    throw new Failure('busy', text, { cause })
  })
}

export const comment = (b: string, reply: string): Promise<string> =>
  client.postSponsored('post', { p: 'morvik-post', b, reply })

export const like = (post: string): Promise<string> =>
  client.postSponsored('like', { p: 'morvik-reaction', post, kind: 'like' })

/** The open offer to sell a video, or null. */
export async function readOffer(origin: string): Promise<OrdinalForSale | null> {
  const offers = await readOrdinalsForSale()
  return offers.find(({ piece }) => outpointKey(piece?.image) === origin) ?? null
}
