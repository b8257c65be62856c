// The city builder's back end: saves, funds and raids, all read from signed records and payments.
import { networkPays } from '#chain/payments/network-split.ts'
import { writeScript } from '#chain/scripts/write.ts'
import { sameBytes } from '#common/bytes.ts'
import { Refused } from '../../../../service.ts'
import type { World } from '../../../../world.ts'
import { HOUSE_ADDRESS } from '../../house.ts'
import { deedsOf, paidIn } from '../../land.ts'
import { housePayees } from '../../names/names.ts'
import { people } from '../../people/directory.ts'
import type { AppService } from '../apps.ts'
import { clanSigns } from '../clans/clans.ts'
import { nationsOf } from '../nations/nations.ts'
import { cellOf, giveTicket, type RaidDesk, raidersOf, raidsOf, takeRaid } from './raids.ts'
import { citySaves, refuseSave } from './saves.ts'

/**
 * The raid functions get this same desk, so the tickets that the routes give out, file and list
 * are one shared map.
 */
interface CityDesk extends RaidDesk {
  /** For tests: how many satoshis to add to the first share, so that the shares no longer add up to the price. */
  oddShares: number
}

/**
 * These two opcodes start a script that only carries data, so the note itself can never be spent.
 */
const OP_FALSE = 0x00
const OP_RETURN = 0x6a
/**
 * In cells along either axis, so the neighbourhood is a square of 5 by 5 cells with the plot's own
 * in the middle.
 */
const NEAR = 2

/**
 * Splits a price among the network's payees; if networkPays names none, the house gets it all.
 * With only the house and `odd` at 1, a price of 10,000 turns into a share of 10,001.
 */
function payeesOf(world: World, sats: number, odd: number) {
  const shares = networkPays(sats, housePayees(world).network)
  const payTo = shares.length ? shares : [{ address: HOUSE_ADDRESS, sats }]
  return payTo.map((share, at) => (at === 0 ? { ...share, sats: share.sats + odd } : share))
}

/** What a transaction paid for a city, or why it is not a payment for that city. */
function fundsIn(world: World, txid: string, parcel: string) {
  // Only the first output is read as the note, so whoever pays for a city must put the note before
  // the payment.
  const note = world.main.tx(txid)?.outputs[0]
  if (!note) return { ok: false, sats: 0, why: 'No such payment is known.' }
  const expected = writeScript(OP_FALSE, OP_RETURN, `vivevizu-funds ${parcel}`)
  // The whole script is compared, parcel included, so a payment made for one city cannot be
  // claimed for another.
  if (note.satoshis !== 0 || !sameBytes(note.script, expected))
    return { ok: false, sats: 0, why: 'That payment is not for this city.' }
  return { ok: true, sats: paidIn(world, txid) }
}

/** Saved cities around a plot, the nearest first. */
function near(world: World, parcel: string, me: string | null) {
  // A cell belongs to a district, so plots of one district have the same cell and are at distance
  // 0 from each other.
  const here = cellOf(parcel)
  const deeds = deedsOf(world)
  const known = people(world)
  // Deeds, names, nations and clans are read once, before the loop over the cities, and then only
  // looked up for each of them.
  const nations = new Map(nationsOf(world).map(({ addr, nation }) => [addr, nation]))
  const clanOf = clanSigns(world)
  const cities = [...citySaves(world)].flatMap(([one, saves]) => {
    const { x, y } = cellOf(one)
    const dx = x - here.x
    const dy = y - here.y
    const holder = deeds.get(one)?.founder ?? ''
    const city = saves.at(-1)?.payload
    // Leaves out the plot itself and whatever is more than NEAR cells away on either axis: an
    // offset of (2, -2) is still in, (3, 0) is not.
    if (one === parcel || !city || Math.max(Math.abs(dx), Math.abs(dy)) > NEAR) return []
    const { number = null, name = null } = known.get(holder) ?? {}
    const about = {
      mine: holder === me,
      holder,
      number,
      name,
      clan: clanOf(holder),
      nation: nations.get(holder) ?? null,
    }
    return [{ parcel: one, city: { name: city.name, pop: city.pop }, dx, dy, ...about }]
  })
  // The order goes by the straight line, not by the square used above: (1, 1) at about 1.41 comes
  // before (2, 0) at 2.
  return cities.sort((a, b) => Math.hypot(a.dx, a.dy) - Math.hypot(b.dx, b.dy))
}

export const city: AppService<CityDesk> = {
  desk: () => ({ tickets: new Map(), ticketSeconds: 900, stillChecking: 0, oddShares: 0 }),

  routes: (world, desk) => {
    // The reader gets the same rule that citySaves counts by, so a save that would not count can
    // be turned away with its reason.
    world.reader.refusals.push(({ address, record }) => refuseSave(world, { author: address, record }))
    return {
      'GET /api/velmora/city/:parcel': ({ part }) => {
        const parcel = part('parcel')
        // The holder comes from the deeds and not from the saves, so a plot without a city still
        // has one, with an empty list of saves.
        const founder = deedsOf(world).get(parcel)?.founder ?? null
        return { holder: founder, founder, saves: citySaves(world, parcel).get(parcel) ?? [] }
      },
      'GET /api/vivevizu/payto': ({ query }) => {
        // A missing amount becomes 0 and text becomes NaN; both fail the check below, as do
        // fractions.
        const sats = Number(query.get('sats'))
        if (!(Number.isInteger(sats) && sats >= 1_000 && sats <= 1_000_000))
          throw new Refused(400, { error: 'A city takes 1,000 to 1,000,000 sats at a time.' })
        return { payTo: payeesOf(world, sats, desk.oddShares) }
      },
      'GET /api/vivevizu/funds/:txid': ({ part, query }) => fundsIn(world, part('txid'), query.get('parcel') ?? ''),
      'POST /api/vivevizu/raid/ticket': (call) => giveTicket(world, desk, call),
      'POST /api/vivevizu/raid/file': (call) => takeRaid(world, desk, call),
      'GET /api/vivevizu/raids/:parcel': ({ part }) => raidsOf(desk, part('parcel')),
      'GET /api/vivevizu/near/:parcel': ({ part, query }) => ({
        cities: near(world, part('parcel'), query.get('for')),
        you: { clan: clanSigns(world)(query.get('for') ?? '') },
      }),
      'GET /api/vivevizu/board': () => {
        const known = people(world)
        const nations = new Map(nationsOf(world).map(({ addr, nation }) => [addr, nation]))
        // The names are looked up by address, and a raider without one still appears, with nulls.
        const board = Array.from(raidersOf(world, desk), ([addr, raids]) => {
          const { number = null, name = null } = known.get(addr) ?? {}
          return { addr, number, name, nation: nations.get(addr) ?? null, ...raids }
        })
        // Sorting keeps the order of equals, so raiders with the same number of wins stay as
        // raidersOf listed them.
        return { board: board.sort((a, b) => b.won - a.won), checking: desk.stillChecking }
      },
    }
  },
}
