// People who put videos on chain, and talk about them.
import { readFile } from 'node:fs/promises'
import { NETWORK_COLLECTIONS } from '#chain/content/collections.ts'
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { unixNow } from '#common/clock.ts'
import { inscribe } from '../assets.ts'
import { neighbourKey, sellPiece, writeRecord } from '../neighbours.ts'
import type { World } from '../world.ts'

/**
 * Found relative to this module, so the working directory does not matter. The slash at the end is
 * needed: without it, a file name would replace "clips" instead of being looked up inside it.
 */
const CLIPS = new URL('./clips/', import.meta.url)
const HOUR = 3600

interface Shown {
  /** A file in `clips`, without ".webm". */
  clip: string
  by: string
  title: string
  about?: string
  hoursAgo: number
  /** Satoshis, if the piece is for sale. */
  price?: number
  liked?: readonly string[]
  /**
   * The hours count back from now, not from the post, so they have to be smaller than the video's
   * own `hoursAgo`.
   */
  said?: readonly (readonly [by: string, text: string, hoursAgo: number])[]
}

const VIDEOS: readonly Shown[] = [
  { clip: 'dunes', by: 'Sanna', title: 'Sand, ninety kilometres an hour', hoursAgo: 122, liked: ['Juno'] },
  {
    clip: 'kelp',
    by: 'Kofi',
    title: 'Kelp forest without a word',
    hoursAgo: 74,
    liked: ['Juno', 'Sanna'],
    said: [['Wanja', 'I can hear it anyway.', 70]],
  },
  { clip: 'first-snow', by: 'Wanja', title: 'First snow over the taiga', hoursAgo: 27, liked: ['Kofi'] },
  {
    clip: 'last-light',
    by: 'Juno',
    title: 'Elephants at the last light',
    hoursAgo: 2,
    price: 24_000_000,
    about: 'We waited four evenings for them. On the fifth they came from behind.',
    liked: ['Kofi', 'Sanna', 'Wanja'],
    said: [
      ['Kofi', 'Which lens? The haze is unreal.', 1],
      ['Wanja', 'The small one that stops to look back. I watched that part five times.', 0.6],
    ],
  },
]

/**
 * Gives Unix seconds. Rounding keeps them whole for fractions of an hour; 0.6 hours are 2,160
 * seconds.
 */
const ago = (hours: number): number => Math.round(unixNow() - hours * HOUR)

export async function showVideos(world: World): Promise<void> {
  for (const { clip, by, title, about, hoursAgo, price, liked = [], said = [] } of VIDEOS) {
    const { id, name: collection } = NETWORK_COLLECTIONS.videos
    // The piece goes to its maker's address, which is what later lets sellPiece spend it with the
    // maker's key.
    const piece = inscribe(world.main, addressOf(publicKeyOf(neighbourKey(by))), {
      contentType: 'video/webm',
      body: await readFile(new URL(`${clip}.webm`, CLIPS)),
      map: {
        app: 'quenrix',
        type: 'ord',
        p: 'quenrix-video',
        name: title,
        scope: 'public',
        collection,
        collectionId: id,
        subType: 'collectionItem',
        subTypeData: { collectionId: id },
      },
    })
    // Written before the likes and replies, since they carry its txid.
    const post = await writeRecord(world, neighbourKey(by), {
      p: 'morvik-post',
      app: 'ploove',
      img: piece,
      t: ago(hoursAgo),
      b: [title, about].filter(Boolean).join('\n\n'),
    })
    // The likes have no `t`, so they are dated now, however old the video is.
    for (const fan of liked) await writeRecord(world, neighbourKey(fan), { p: 'morvik-reaction', post, kind: 'like' })
    for (const [who, b, hours] of said)
      await writeRecord(world, neighbourKey(who), { p: 'morvik-post', app: 'ploove', b, reply: post, t: ago(hours) })
    // The sale spends the output that holds the piece, while the post keeps pointing to where it
    // was inscribed. Without a price, the piece stays with its maker.
    if (price) await sellPiece(world, neighbourKey(by), piece, price)
  }
  world.main.mine()
}
