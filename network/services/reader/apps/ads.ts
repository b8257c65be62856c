// The ad slots. Bookings are read off the chain; each minute shows one of them, and a booking ends when its minutes are
// used up.

import { addressOf } from '#chain/keys/address.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { PROTOCOL_TAG } from '#chain/scripts/records/protocol-tag.ts'
import { recordScript } from '#chain/scripts/records/write.ts'
import { isSigned } from '#chain/scripts/signed-record.ts'
import { pushText, scriptPushes } from '#chain/scripts/walk.ts'
import { fromHex, toHex } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { parseJson } from '#common/json.ts'
import { count, listOf, readAs, record } from '#common/shape.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import { bookingOutputs, costOf, Rates, Site, type SlotShape, WHOLE_NETWORK } from '../../../../src/apps/ads/rates.ts'
import { Refused, recordIn } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { housePayees } from '../names/names.ts'
import { isFree } from '../records/writing.ts'
import { signerOf } from '../signed.ts'
import type { AppService } from './apps.ts'

interface AdsDesk {
  /** Satoshis a minute, by shape; tests change them. */
  readonly prices: Record<string, number>
  readonly seen: Map<string, { impressions: number; clicks: number }>
}

type Fields = Readonly<Record<string, unknown>>
interface Booking {
  txid: string
  author: string
  record: Fields
  paid: boolean
}

const KIND = 'OPENAD1'
const SIZES: Readonly<Record<string, [number, number]>> = {
  banner: [728, 90],
  square: [300, 300],
  billboard: [1000, 600],
}

const ratesOf = (world: World, { prices }: AdsDesk) => ({
  rates: Object.fromEntries(
    Object.entries(prices).map(([shape, satsPerMinute]) => {
      const [w, h] = SIZES[shape] ?? [0, 0]
      return [shape, { satsPerMinute, w, h }]
    }),
  ),
  // Private groups show no ads, and are not named to others.
  boards: [...world.reader.chat.servers.values()].flatMap(({ slug, name, owner, private: isPrivate }) =>
    owner && !isPrivate ? [{ slug, name, owner }] : [],
  ),
  shares: { boardOwner: 0.3 },
  protocolBps: 1000,
  ...housePayees(world),
})

/** Every booking on chain, and whether it was paid as the rates ask. */
function bookings(world: World, desk: AdsDesk): Booking[] {
  const rates = readAs(Rates, ratesOf(world, desk))
  return [...world.main.transactions()].flatMap(({ txid, outputs }) =>
    outputs.flatMap(({ script }) => {
      const [tag, kind, json] = scriptPushes(script)
        .slice(-3)
        .map((push) => pushText(script, push))
      if (tag !== PROTOCOL_TAG || kind !== KIND || !rates) return []
      const signed = parseJson(json ?? '') as SignedRecord | null
      if (!signed || !isSigned(signed)) return []
      const record: Fields = { ...signed }
      const where = record.sites ? WHOLE_NETWORK : String(record.board ?? '')
      const sites = listOf(Site)(record.sites)
      const price = costOf(rates, record.slot as SlotShape, Number(record.minutes))
      const asked = bookingOutputs(rates, price, where, Array.isArray(sites) ? sites : [])
      const paid = asked.every(({ address, sats }) =>
        outputs.some((output) => output.satoshis === sats && toHex(output.script) === toHex(p2pkhScript(address))),
      )
      const author = addressOf(fromHex(signed.pub))
      return [{ txid, author, record, paid: paid || isFree(world, author) }]
    }),
  )
}

/** When a booking begins, in minutes since 1970, and how many minutes it has. */
const Time = record({ start: count, minutes: count })

/** Which booking each minute of a shape shows. They take turns, a minute each, until their minutes are used up. */
function schedule(all: readonly Booking[], shape: string): Map<number, string> {
  const line = all
    .filter(({ record, paid }) => paid && record.slot === shape)
    .flatMap(({ txid, record }) => {
      const time = readAs(Time, record)
      return time && time.minutes > 0 ? [{ txid, from: time.start, left: time.minutes }] : []
    })
  const shown = new Map<number, string>()
  let minute = 0
  while (line.length > 0) {
    // Goes straight to the next minute that has an ad.
    minute = Math.max(minute, Math.min(...line.map(({ from }) => from)))
    const next = line.findIndex(({ from }) => from <= minute)
    for (const { left, ...turn } of line.splice(next, 1)) {
      shown.set(minute, turn.txid)
      if (left > 1) line.push({ ...turn, left: left - 1 })
    }
    minute++
  }
  return shown
}

const minuteNow = () => Math.floor(now() / 60_000)

export const ads: AppService<AdsDesk> = {
  desk: () => ({ prices: { banner: 100, square: 80, billboard: 150 }, seen: new Map() }),
  routes: (world, desk) => {
    const seenOf = (txid: string) => {
      const seen = desk.seen.get(txid) ?? { impressions: 0, clicks: 0 }
      desk.seen.set(txid, seen)
      return seen
    }
    return {
      'GET /api/ads/rates': () => ratesOf(world, desk),
      'GET /api/ads/current/:shape': ({ part }) => {
        const all = bookings(world, desk)
        const txid = schedule(all, part('shape')).get(minuteNow())
        const booked = all.find((one) => one.txid === txid)
        const changesIn = 60 - (Math.floor(now() / 1000) % 60)
        if (!booked) return { showing: null, changesIn }
        seenOf(booked.txid).impressions++
        const { url, alt, image, html } = booked.record
        return { showing: { txid: booked.txid, url, alt, image, html }, changesIn }
      },
      'GET /api/ads/go/:txid': ({ part }) => {
        const url = String(bookings(world, desk).find(({ txid }) => txid === part('txid'))?.record.url)
        if (!url.startsWith('https://')) throw new Refused(404, { error: 'There is no such ad.' })
        seenOf(part('txid')).clicks++
        return new Response(null, { status: 302, headers: { location: url } })
      },
      'GET /api/ads/:txid/stats': ({ part }) => seenOf(part('txid')),
      'GET /api/ads': ({ query }) => {
        const all = bookings(world, desk)
        return {
          ads: all
            .filter(({ author }) => author === query.get('mine'))
            .map(({ txid, record, paid }) => {
              const minutes = [...schedule(all, String(record.slot))].filter(([, shown]) => shown === txid)
              const over = (minutes.at(-1)?.[0] ?? 0) < minuteNow()
              const { image, alt, url, slot, price, board } = record
              const said = { image, alt, url, slot, price, board, minutes: record.minutes }
              return { txid, ...said, paid, status: over ? 'over' : 'live' }
            })
            .reverse(),
        }
      },
      'POST /api/sponsor/ad': async (call) => {
        const { address, record } = signerOf(await recordIn(call))
        if (!isFree(world, address))
          throw new Refused(402, { error: 'The house does not pay for that ad.', fallback: true })
        return { txid: world.main.pay([{ script: fromHex(recordScript(KIND, record)), satoshis: 0 }]).txid }
      },
    }
  },
}
