// Who is in a server, as the network says.
import { pick } from '#common/json.ts'
import { as, either, listOf, maybe, readAs, record, type Shape, words } from '#common/shape.ts'
import type { Json } from '../ask.ts'
import { readChat, readFresh } from '../reading.ts'

interface Member {
  addr: string
  /** Their wallet's own address, where the network knows them by an account's. */
  identity?: string
}

const Member: Shape<Member> = either(
  record({ addr: words, identity: maybe(words) }),
  as(words, (addr): Member => ({ addr })),
)

/** The owner first. What the network does not say just then is missing. */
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

/** Everybody who is in it now, the user first. */
export async function membersOf(slug: string, me: string): Promise<string[]> {
  const members = await whoIsIn(slug, readFresh)
  return [...new Set([me, ...members.map(({ addr }) => addr)])]
}

/** All addresses by which its people may sign, also as this device last heard of them. */
export async function addressesIn(slug: string): Promise<string[]> {
  const members = await whoIsIn(slug, readChat)
  return [...new Set(members.flatMap(({ addr, identity }) => (identity ? [addr, identity] : [addr])))]
}
