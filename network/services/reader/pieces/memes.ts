// The library of memes: the inscriptions on chain that name it.
import { Refused, type Routes } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { allRecords } from '../records/index.ts'

/**
 * Builds the library afresh from the ledger's records for each request, so there is no copy to
 * keep in step. `memesOn` turns labelled inscriptions into memes, newest first, and the routes
 * search, count or filter that list. `shown` then cuts the hash and the owner from what goes out.
 */
interface Meme {
  txid: string
  image: string
  title: string
  tags: string[]
  sha: string
  shelf: boolean
  owner: string | null
}

/**
 * Missing labels become empty texts, and only the exact text "true" in `nsfw` takes a meme off the
 * shelf.
 */
export const memesOn = ({ main }: World): Meme[] =>
  allRecords(main)
    .filter(({ tag }) => tag === 'map:skorvy-library')
    .map(({ txid, vout, record, author }) => ({
      txid,
      image: `ord://${txid}_${vout}`,
      title: String(record?.name ?? ''),
      tags: String(record?.tags ?? '')
        .split(',')
        .filter(Boolean),
      sha: String(record?.sha256 ?? ''),
      shelf: record?.nsfw !== 'true',
      owner: author,
    }))
    .reverse()

const shown = ({ txid, image, title, tags, shelf }: Meme) => ({ txid, image, title, tags, shelf })

export const memeRoutes = (world: World): Routes => ({
  'GET /api/memes': ({ query }) => {
    const words = (query.get('q') ?? '').toLowerCase()
    const tag = query.get('tag')
    // Without search words only memes on the shelf are found; with words, the others count as
    // well. A tag has to match exactly, including its case.
    const found = memesOn(world).filter(
      ({ title, tags, shelf }) =>
        (words ? `${title} ${tags.join(' ')}`.toLowerCase().includes(words) : shelf) && (!tag || tags.includes(tag)),
    )
    // A missing limit reads as 0 and so falls back to 60.
    return { memes: found.slice(0, Number(query.get('limit')) || 60).map(shown) }
  },
  'GET /api/memes/tags': ({ query }) => {
    const counts = new Map<string, number>()
    for (const tag of memesOn(world).flatMap(({ tags }) => tags)) counts.set(tag, (counts.get(tag) ?? 0) + 1)
    // The sort is stable, so tags with equal counts stay in the order in which the newest memes
    // brought them up.
    const most = [...counts].sort(([, a], [, b]) => b - a).slice(0, Number(query.get('limit')) || 20)
    return { tags: most.map(([tag, count]) => ({ tag, count })) }
  },
  'GET /api/memes/sha/:sha': ({ part }) => {
    if (!/^[0-9a-f]{64}$/.test(part('sha'))) throw new Refused(400, { error: 'That is no hash.' })
    // If several memes share a hash, the newest one answers.
    const meme = memesOn(world).find(({ sha }) => sha === part('sha'))
    return meme ? { found: true, meme: shown(meme) } : { found: false }
  },
  'GET /api/memes/held/:address': ({ part }) => ({
    memes: memesOn(world)
      .filter(({ owner }) => owner === part('address'))
      .map(shown),
  }),
})
