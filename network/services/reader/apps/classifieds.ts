// Dwelm List: ads that run for thirty days, read off the chain. Only their author can change them or take them down.
import { unixNow } from '#common/clock.ts'
import { Refused } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { people } from '../people/directory.ts'
import { genuineRecords } from '../records/index.ts'
import type { AppService } from './apps.ts'

const LASTS_S = 30 * 86_400

/** Every ad that still runs, in its newest version, the newest ad first. */
export function adsOf(world: World) {
  const known = people(world)
  const records = genuineRecords(world.main, 'morvik-classified')
  // A change counts only if it names the first record as its parent and has the same author.
  const changed = (txid: string, author: string) =>
    records.filter((one) => one.record.parent === txid && one.author === author)
  return records
    .filter(({ record }) => !record.parent)
    .flatMap((first) => {
      const later = changed(first.txid, first.author)
      // One removal is enough, even if further changes follow it.
      if (later.some(({ record }) => record.remove === 1)) return []
      // The last change replaces the ad whole. Nothing is merged, so a field that it leaves out is
      // gone from the listing.
      const { record } = later.at(-1) ?? first
      // Time runs from the first record, so a change does not prolong an ad. One posted at
      // 1,000,000 expires at 3,592,000, whatever follows.
      const ts = Number(first.record.t)
      if (ts + LASTS_S < unixNow()) return []
      const { handle = null, name = null, number = null } = known.get(first.author) ?? {}
      const { title, body, category, city, location, price, currency, imgs, anon, alias } = record
      return [
        {
          txid: first.txid,
          title,
          body,
          category,
          city,
          location,
          price,
          currency,
          imgs: imgs ?? [],
          ts,
          expires: ts + LASTS_S,
          author_addr: first.author,
          poster: anon ? { anon: true, alias } : { anon: false, handle, name, number, addr: first.author },
        },
      ]
    })
    .reverse()
}

export const classifieds: AppService<object> = {
  desk: () => ({}),
  routes: (world) => ({
    'GET /api/classifieds': ({ query }) => {
      // Without `q` this is an empty text, which every ad includes. The search ignores case, while
      // author, category and city must match exactly.
      const asked = (query.get('q') ?? '').toLowerCase()
      const found = adsOf(world).filter(
        ({ category, city, title, body, author_addr }) =>
          (!query.get('author') || author_addr === query.get('author')) &&
          (!query.get('category') || category === query.get('category')) &&
          (!query.get('city') || city === query.get('city')) &&
          `${title} ${body}`.toLowerCase().includes(asked),
      )
      // The limit is applied after the filters, so it counts matching ads, from the newest on.
      return { listings: found.slice(0, Number(query.get('limit') ?? 100)) }
    },
    'GET /api/classified/:txid': ({ part }) => {
      // The id is that of the first record, so it still finds the ad after changes. Ads that
      // expired or were removed are answered like unknown ones.
      const listing = adsOf(world).find(({ txid }) => txid === part('txid'))
      if (!listing) throw new Refused(404, { error: 'That ad is gone.' })
      return { listing }
    },
  }),
}
