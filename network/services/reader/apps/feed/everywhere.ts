// Turns what people wrote in apps without posts (goods, ads, questions, titles, polls, coins, land, profiles) into
// lines for the feed of all apps, which the network's search reads.
import { pick } from '#common/json.ts'
import type { World } from '../../../../world.ts'
import { people } from '../../people/directory.ts'
import { allRecords, type Fields, type GenuineRecord, genuineRecords } from '../../records/index.ts'
import { adsOf } from '../classifieds.ts'
import { listed } from '../market/listings.ts'

interface Line {
  app: string
  body: string
}

/** Joins texts, as in "Two hives · Calm ones." */
const told = (...parts: readonly unknown[]): string =>
  parts.filter((part) => typeof part === 'string' && part !== '').join(' · ')

/** By the type of the assertion. */
const ASSERTED: Readonly<Record<string, (payload: unknown) => Line>> = {
  market: (payload) => ({ app: 'predict', body: told(pick(payload, 'q')) }),
  declare: (payload) => ({
    app: 'declare',
    body: told(`The best at ${pick(payload, 'title')}`, pick(payload, 'about')),
  }),
  launch: (payload) => ({
    app: 'coins',
    body: told(`$${pick(payload, 'sym')} · ${pick(payload, 'name')}`, pick(payload, 'about')),
  }),
  'vivevizu-nation': (payload) => ({ app: 'map', body: told(`The nation ${pick(payload, 'name')}`) }),
}

/** The app that an assertion belongs to. */
export const appOfAssertion = ({ type, payload }: Fields): string | undefined => ASSERTED[String(type)]?.(payload).app

/** By the kind of the record; null for a record with nothing that people would read. */
const RECORDED: Readonly<Record<string, (record: Fields) => Line | null>> = {
  'morvik-assert': ({ type, payload }) => ASSERTED[String(type)]?.(payload) ?? null,
  'morvik-post': ({ b, poll, declare, scope }) => {
    if (declare) return { app: 'declare', body: told(b) }
    const options = pick(poll, 'options')
    // Polls that only invited people can answer are in no list.
    return poll && scope !== 'nobody'
      ? { app: 'vote', body: told(b, ...(Array.isArray(options) ? options : [])) }
      : null
  },
  'morvik-app': ({ name, about, gone }) => (gone ? null : { app: 'allapps', body: told(name, about) }),
  'morvik-deed': ({ parcels }) =>
    Array.isArray(parcels) ? { app: 'map', body: `Land in Velmora: ${parcels.slice(0, 50).join(', ')}` } : null,
}

const row = ({ txid, author }: { txid: string; author: string | null }, ts: unknown, line: Line) => ({
  txid,
  author_addr: author,
  ts: Number(ts),
  ...line,
})

export function linesEverywhere(world: World) {
  const { main, apps } = world
  const goods = listed(world, apps.market).filter(({ active }) => active)
  const known = people(world)
  const profiles = new Map<string, GenuineRecord>()
  for (const entry of genuineRecords(main, 'morvik-profile')) profiles.set(entry.author, entry)
  // Only the newest version of each maker and name.
  const made = new Map(
    allRecords(main).flatMap((entry) => {
      const { author, record } = entry
      return record?.type === 'tod' || record?.type === 'site' ? [[`${author} ${record.name}`, entry]] : []
    }),
  )
  return [
    ...Object.entries(RECORDED).flatMap(([kind, lineOf]) => {
      const all = genuineRecords(main, kind)
      const replaced = new Set(all.map(({ author, record }) => `${author} ${record.replaces}`))
      return all.flatMap((entry) => {
        const line = replaced.has(`${entry.author} ${entry.txid}`) ? null : lineOf(entry.record)
        return line?.body ? [row(entry, entry.record.t, line)] : []
      })
    }),
    ...goods.map((entry) =>
      row(entry, entry.record.t, { app: 'market', body: told(entry.record.title, entry.record.body) }),
    ),
    ...adsOf(world).map(({ txid, ts, title, body }) =>
      row({ txid, author: null }, ts, { app: 'classifieds', body: told(title, body) }),
    ),
    ...[...profiles.values()].map((entry) => {
      const { name = null, number = null } = known.get(entry.author) ?? {}
      return row(entry, entry.record.t, {
        app: 'varnok',
        body: [name, number && `#${number}`].filter(Boolean).join(' '),
      })
    }),
    ...[...made.values()].map((entry) => {
      const { type, name, title = name, about } = entry.record ?? {}
      const at = Math.floor((main.tx(entry.txid)?.takenAt ?? 0) / 1000)
      return row(entry, at, { app: type === 'site' ? 'void' : 'den', body: told(title, about) })
    }),
  ]
}
