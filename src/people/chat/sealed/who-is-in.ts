// Who is in a server, according to the network.
import { pick } from '#common/json.ts'
import { as, either, listOf, maybe, readAs, record, type Shape, words } from '#common/shape.ts'
import type { Json } from '../ask.ts'
import { readChat, readFresh } from '../reading.ts'

interface Member {
  addr: string
  /** The address of the member's wallet, if `addr` belongs to their web account. */
  identity?: string
}

const Member: Shape<Member> = either(
  record({ addr: words, identity: maybe(words) }),
  as(words, (addr): Member => ({ addr })),
)

/** The owner first, if the network names one. People whom it does not name just now are missing. */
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

/** Who is in the server now, according to the network. The user comes first. */
export async function membersOf(slug: string, me: string): Promise<string[]> {
  const members = await whoIsIn(slug, readFresh)
  return [...new Set([me, ...members.map(({ addr }) => addr)])]
}

/** The addresses with which the server's members may sign. Without a connection, returns those that this device last heard of. */
export async function addressesIn(slug: string): Promise<string[]> {
  const members = await whoIsIn(slug, readChat)
  return [...new Set(members.flatMap(({ addr, identity }) => (identity ? [addr, identity] : [addr])))]
}
