// Everybody the reader knows: who holds a number, has signed something, or wrote a profile.
import type { World } from '../../../world.ts'
import { type Fields, genuineRecords } from '../records/index.ts'

export interface Person {
  addr: string
  /** The number that the person shows, or else the lowest one that they hold. */
  number: number | null
  numbers: number[]
  name: string | null
  /** The $handle that the person claimed, or else a registered name without its ending. */
  handle: string | null
  pfp: string | null
  pub: string | null
  /** The newest `morvik-profile`. */
  profile: Fields | null
}

const text = (value: unknown): string | null => (typeof value === 'string' && value !== '' ? value : null)

/** The newest record of a kind for each author. */
function newestBy(world: World, kind: string): Map<string, Fields> {
  return new Map(genuineRecords(world.main, kind).map(({ author, record }) => [author, record]))
}

/**
 * The handle of each address: its $handle, or else a name like sam.vyk, which belongs to whoever registered it first.
 */
function handles(world: World): Map<string, string> {
  const owners = new Map<string, string>()
  for (const { author, record } of genuineRecords(world.main, 'morvik-domain')) {
    const name = text(record.name)
    if (name && !owners.has(name)) owners.set(name, author)
  }
  const claimed = [...newestBy(world, 'morvik-name')].map(([owner, { name }]) => [owner, String(name)] as const)
  return new Map([
    ...[...owners].reverse().map(([name, owner]) => [owner, name.split('.')[0] ?? name] as const),
    ...claimed,
  ])
}

/** All people by address. */
export function people(world: World): Map<string, Person> {
  const profiles = newestBy(world, 'morvik-profile')
  const names = handles(world)
  const { numbers: held, reader } = world
  const addresses = new Set([...held.keys(), ...reader.keys.keys(), ...profiles.keys(), ...names.keys()])
  return new Map(
    [...addresses].map((addr) => {
      const profile = profiles.get(addr) ?? null
      const numbers = [...(held.get(addr) ?? [])].sort((a, b) => a - b)
      const shown = Number(profile?.dh)
      const person: Person = {
        addr,
        number: numbers.includes(shown) ? shown : (numbers[0] ?? null),
        numbers,
        name: text(profile?.name),
        handle: names.get(addr) ?? null,
        pfp: text(profile?.pfp),
        pub: reader.keys.get(addr) ?? null,
        profile,
      }
      return [addr, person]
    }),
  )
}

/** Finds somebody by number ("12"), handle ("sam", "$sam") or address. */
export function findPerson(world: World, who: string): Person | null {
  const all = people(world)
  const asked = who.replace(/^[#@$]/, '').toLowerCase()
  const byNumber = /^\d+$/.test(asked) ? Number(asked) : null
  return (
    all.get(who) ??
    [...all.values()].find(({ numbers, handle }) =>
      byNumber === null ? handle?.toLowerCase() === asked : numbers.includes(byNumber),
    ) ??
    null
  )
}
