// Nations: who proclaimed which, over which realm, and the party mode in which their deeds are at stake.
import type { Office } from '#games/nations/head.ts'
import type { World } from '../../../../world.ts'
import { deedsOf } from '../../land.ts'
import { people } from '../../people/directory.ts'
import type { AppService } from '../apps.ts'
import { raidersOf } from '../city/raids.ts'
import { citySaves } from '../city/saves.ts'
import { clanSigns } from '../clans/clans.ts'
import { foundedBy, split } from '../land/land.ts'
import { giveDeedsBack } from './give-back.ts'
import { deedPlaces, isPartyOpen, type PartyDesk, partyKeys, takeLocks } from './party.ts'
import { proclaimedNations } from './proclaimed.ts'

/** How many cities and people each office takes. */
const OFFICES: readonly { title: Office; cities: number; people: number }[] = [
  { title: 'mayor', cities: 0, people: 0 },
  { title: 'governor', cities: 3, people: 10_000 },
  { title: 'president', cities: 10, people: 100_000 },
]

function realmOf(world: World, address: string) {
  const deeds = [...deedsOf(world)].filter(([, { founder }]) => founder === address).map(([parcel]) => parcel)
  const saves = citySaves(world)
  const cities = deeds.flatMap((parcel) => saves.get(parcel)?.at(-1)?.payload ?? [])
  const seats = deeds.map(split).flatMap(([height, index]) => (index === 0 ? [height] : []))
  const sumOf = (field: 'pop' | 'funds' | 'army' | 'approval') => cities.reduce((sum, one) => sum + one[field], 0)
  return { deeds: deeds.length, seats, cities, people: sumOf('pop'), sumOf }
}

function headOf(world: World, address: string, { cities, people: crowd, sumOf }: ReturnType<typeof realmOf>) {
  if (cities.length === 0) return null
  const at = OFFICES.findLastIndex((office) => cities.length >= office.cities && crowd >= office.people)
  const { won = 0, lost = 0 } = raidersOf(world, world.apps.city).get(address) ?? {}
  return {
    title: OFFICES[at]?.title ?? 'mayor',
    next: OFFICES[at + 1] ?? null,
    popularity: Math.floor(sumOf('approval') / cities.length),
    power: sumOf('army') + 10 * won,
    treasury: sumOf('funds'),
    troops: sumOf('army'),
    raids: { won, lost, held: 0, fell: 0 },
  }
}

export function nationsOf(world: World) {
  const known = people(world)
  const deeds = deedsOf(world)
  const clanOf = clanSigns(world)
  return [...proclaimedNations(world, isPartyOpen(world))].map(([addr, nation]) => {
    const { name = null, number = null, pfp = null } = known.get(addr) ?? {}
    const realm = realmOf(world, addr)
    const title = headOf(world, addr, realm)?.title ?? null
    const counts = { deeds: realm.deeds, cities: realm.cities.length, people: realm.people }
    const land = { seats: realm.seats, lands: [...foundedBy(deeds, addr)] }
    return { addr, number, name, picture: pfp, title, clan: clanOf(addr), nation, ...land, ...counts }
  })
}

export const nations: AppService<PartyDesk> = {
  desk: () => ({ locks: new Map() }),

  routes: (world, desk) => ({
    'GET /api/vivevizu/nations': () => ({ nations: nationsOf(world) }),
    'GET /api/vivevizu/nation/:address': ({ part }) => {
      const address = part('address')
      const { name = null, number = null, pfp = null } = people(world).get(address) ?? {}
      const { deeds, seats, cities, people: crowd, ...sums } = realmOf(world, address)
      const shown = cities.map(({ parcel, name: city, pop, year }) => ({ parcel, name: city, pop, year }))
      return {
        addr: address,
        number,
        name,
        picture: pfp,
        nation: proclaimedNations(world, isPartyOpen(world)).get(address) ?? null,
        realm: { deeds, seats, cities: shown, people: crowd },
        head: headOf(world, address, { deeds, seats, cities, people: crowd, ...sums }),
      }
    },
    'GET /api/vivevizu/party': async () => {
      await giveDeedsBack(world, desk)
      const open = isPartyOpen(world)
      const why = open ? null : 'Party mode is not open: whoever holds seat 1 opens it.'
      return { open, why, leaveSecs: 86_400, perTx: 250, ...partyKeys() }
    },
    'GET /api/vivevizu/party/locks/:address': async ({ part }) => {
      await giveDeedsBack(world, desk)
      return { deeds: deedPlaces(world, desk, part('address')) }
    },
    'POST /api/vivevizu/party/locks': (call) => takeLocks(world, desk, call),
  }),
}
