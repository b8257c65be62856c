// Names, faces and numbers.
import type { FaceEntry } from '#common/types/people.ts'
import { Refused, type Routes } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { findPerson, type Person, people } from './directory.ts'

/**
 * The most people that one search gives.
 */
const FOUND_MAX = 20

/**
 * Leaves out the public key, the full profile and the list of all numbers.
 */
const shownOf = ({ addr, number, name, handle, pfp }: Person) => ({ addr, number, name, handle, pfp })

/**
 * Short keys keep the list of all faces small, and empty fields are left out. `q` says only that
 * the profile names a collectible, not which one.
 */
function faceOf({ addr, name, handle, pfp, profile }: Person): FaceEntry & { a: string } {
  return {
    a: addr,
    ...(pfp && { p: pfp }),
    ...(name && { n: name }),
    ...(handle && { h: handle }),
    ...(profile?.nft ? { q: 1 } : {}),
  }
}

/**
 * Finds the text anywhere in a name, a handle or a number, so "12" finds number 112 too. `asked`
 * must be in lower case already, because only the known texts are lowered here.
 */
const matches = (asked: string) => (person: Person) =>
  [person.name, person.handle, ...person.numbers.map(String)].some((known) => known?.toLowerCase().includes(asked))

/** What the profile editor and visitors read. */
const profileOf = ({ profile, name, pfp, number, handle }: Person) => ({
  name,
  bio: profile?.bio ?? null,
  pfp,
  banner: profile?.banner ?? null,
  flag: profile?.flag ?? null,
  display_handle: number,
  handle: number,
  username: handle,
})

export const peopleRoutes = (world: World): Routes => ({
  'GET /api/people': ({ query }) => {
    // One leading sign is dropped, so "$Sam" looks for "sam". An empty search matches everybody
    // with a name, handle or number.
    const asked = (query.get('q') ?? '').replace(/^[#@$]/, '').toLowerCase()
    return { people: [...people(world).values()].filter(matches(asked)).slice(0, FOUND_MAX).map(shownOf) }
  },
  'GET /api/holders': () => ({
    holders: [...world.numbers].flatMap(([at, numbers]) => numbers.map((n) => ({ n, at, ids: [at] }))),
  }),
  /** One entry for each number held. */
  'GET /api/members': () => ({
    members: [...people(world).values()].flatMap(({ addr, numbers, name, handle, pfp }) =>
      numbers.map((number) => ({ owner_addr: addr, number, name, handle, pfp })),
    ),
  }),
  'GET /api/faces': () => ({ faces: [...people(world).values()].map(faceOf) }),
  'GET /api/who': ({ query }) => {
    const all = people(world)
    // Addresses nobody knows are dropped without an error, and one given twice makes a single
    // entry.
    const asked = (query.get('addrs') ?? '').split(',').flatMap((address) => all.get(address) ?? [])
    return Object.fromEntries(asked.map(({ addr, number, name }) => [addr, { number, name }]))
  },
  'GET /api/profile/:who': ({ part }) => {
    const person = findPerson(world, part('who'))
    if (!person) throw new Refused(404, { error: 'no such person' })
    return { profile: profileOf(person) }
  },
  'GET /api/profile-addr/:address': ({ part }) => {
    // Takes an exact address only. Somebody without a profile record gets an empty answer and not
    // a 404, unlike the route above.
    const person = people(world).get(part('address'))
    return person?.profile ? { profile: profileOf(person) } : {}
  },
  'GET /api/handle/:number': ({ part }) => {
    // A handle or an address works here too, because `findPerson` takes all three.
    const person = findPerson(world, part('number'))
    if (!person) throw new Refused(404, { error: 'nobody holds that number' })
    return { handle: { owner_addr: person.addr }, profile: profileOf(person) }
  },
})
