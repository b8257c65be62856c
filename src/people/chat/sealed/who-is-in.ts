import { pick } from '#common/json.ts'
import { either, listOf, readAs, record, words } from '#common/shape.ts'
import { readFresh } from '../reading.ts'

/** Some lists have people, others only their addresses. */
const Members = listOf(either(record({ addr: words }), words))

/**
 * Returns the addresses of a server's members. The user's own address comes first. If one of the requests fails, some
 * members are missing.
 */
export async function membersOf(slug: string, me: string): Promise<string[]> {
  const path = `/boards/${encodeURIComponent(slug)}`
  const nothing = () => ({})
  const [roles, members] = await Promise.all([
    readFresh(`${path}/roles`).catch(nothing),
    readFresh(`${path}/members`).catch(nothing),
  ])
  const lists = [[pick(roles, 'owner')], pick(roles, 'mods'), pick(members, 'members')]
  const found = lists.flatMap((list) => readAs(Members, list) ?? [])
  return [...new Set([me, ...found.map((one) => (typeof one === 'string' ? one : one.addr))])]
}
