// The network's own people, who write in its public apps and settle bets.
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { toHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { neighbourKey, writeTogether } from '../neighbours.ts'
import type { World } from '../world.ts'

/** The numbers that each of them holds. */
const PEOPLE = {
  Kofi: [88, 188, 288, 388, 488],
  Wanja: [307, 308, 309],
  Sanna: [41, 1041],
  Juno: [512, 1024],
  Ines: [640],
  Emil: [913],
  Oda: [1144],
} as const
export type Name = keyof typeof PEOPLE
export const NAMES = Object.keys(PEOPLE) as Name[]
/** They hold #0, #1 and #2, and settle bets. */
export const ARBITERS = ['Ada', 'Bo', 'Cleo'] as const

const HOUR_S = 3600
/** In hours. */
export const DAY = 24

/** The time `hours` ago in Unix seconds, as records carry it. */
export const ago = (hours: number): number => Math.round(unixNow() - hours * HOUR_S)

/** Gives everybody their numbers and a profile. */
export async function introduce(world: World): Promise<void> {
  const { reader, numbers } = world
  const seats = ARBITERS.map((name, number) => [name, [number]] as const)
  const all = [...Object.entries(PEOPLE), ...seats]
  for (const [name, held] of all) {
    const key = publicKeyOf(neighbourKey(name))
    reader.keys.set(addressOf(key), toHex(key))
    numbers.set(addressOf(key), [...held])
  }
  await writeTogether(
    world,
    all.map(([name]) => [neighbourKey(name), { p: 'morvik-profile', name }]),
  )
}
