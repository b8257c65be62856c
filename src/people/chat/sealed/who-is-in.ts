// Asks the network for the members of a server.
import { pick } from '#common/json.ts'
import { as, either, listOf, maybe, readAs, record, type Shape, words } from '#common/shape.ts'
import type { Json } from '../ask.ts'
import { readChat, readFresh } from '../reading.ts'

interface Member {
  addr: string
  /** The address of the member's wallet. Only set if `addr` belongs to their web account. */
  identity?: string
}

const Member: Shape<Member> = either(
  record({ addr: words, identity: maybe(words) }),
  as(words, (addr): Member => ({ addr })),
)

/** Returns the members of a server, the owner first. If one of the requests fails, some members are missing. */
async function whoIsIn(slug: string, read: (path: string) => Promise<Json>): Promise<Member[]> {
  const path = `/boards/${encodeURIComponent(slug)}`
  const nothing = () => ({})
  const [roles, members] = await Promise.all([
    read(`${path}/roles`).catch(nothing),
    read(`${path}/members`).catch(nothing),
  ])
  const lists = [[pick(roles, 'owner')], pick(roles, 'mods'), pick(members, 'members')]
  return lists.flatMap((list) => readAs(listOf(Member), list) ?? [])
}

/** Returns the addresses of the server's members. The user's own address comes first. */
export async function membersOf(slug: string, me: string): Promise<string[]> {
  const members = await whoIsIn(slug, readFresh)
  return [...new Set([me, ...members.map(({ addr }) => addr)])]
}

/** Returns all addresses that the members may sign with. Without a connection, uses the copy on this device. */
export async function addressesIn(slug: string): Promise<string[]> {
  const members = await whoIsIn(slug, readChat)
  return [...new Set(members.flatMap(({ addr, identity }) => (identity ? [addr, identity] : [addr])))]
}
