// Reads the members of a server or group, and adds new ones.

import { alsoNumber } from '#common/addresses/called-as.ts'
import { Failure } from '#common/errors.ts'
import { listOf, or, readAs, record, words } from '#common/shape.ts'
import type { ChatPerson } from '#common/types/chat.ts'
import { sendSameRecord } from '../../reader/same-record.ts'
import { readChat } from '../reading.ts'
import { inviteTo } from '../settings/write.ts'
import { Person } from '../shapes.ts'
import { postSigned, signPost } from '../writing/signed.ts'
import { handMissing } from './handing.ts'

/** The name to show for a person: "Ann", "$ann" or "1BvBM…NVN2". */
export const personName = ({ addr, name, handle }: ChatPerson): string =>
  name || (handle ? `$${handle}` : `${addr.slice(0, 5)}…${addr.slice(-4)}`)

/** A person's name, and their number if they have one: "Ann #7". */
export const personLine = (person: ChatPerson): string =>
  person.number === null ? personName(person) : `${personName(person)} #${person.number}`

/** Finds a person by their number ("#12"), handle ("$sam"), name or address. */
export async function personOf(who: string): Promise<ChatPerson> {
  const asked = who.trim()
  const person = readAs(Person, await readChat(`/varnok/who/${encodeURIComponent(asked)}`))
  if (!person) throw new Failure('not-found', 'no such person')
  if (/^\$\d+$/.test(asked) && `$${person.handle}` !== asked) throw alsoNumber(asked)
  return person
}

const Roles = record({ owner: or(words, null) })

export async function peopleOf(slug: string): Promise<{ holder: ChatPerson | null; members: ChatPerson[] }> {
  const path = `/boards/${encodeURIComponent(slug)}`
  const [roles, { members }] = await Promise.all([
    readChat(`${path}/roles`).then(
      (answer) => readAs(Roles, answer),
      () => null,
    ),
    readChat(`${path}/members`),
  ])
  const owner = roles?.owner
  const unknown = { name: null, handle: null, number: null, pfp: null }
  const holder = owner ? await personOf(owner).catch(() => ({ addr: owner, ...unknown })) : null
  return { holder, members: readAs(listOf(Person), members) ?? [] }
}

/**
 * Adds a person to a server, and gives the room's keys to all members who lack them. Returns how many keys were given,
 * or -1 if this wallet has none.
 */
export async function addMember(slug: string, person: Pick<ChatPerson, 'addr'>, room: string): Promise<number> {
  await postSigned({
    path: `/boards/${encodeURIComponent(slug)}/settings`,
    obj: { p: 'morvik-board-settings', slug, private: '', add: person.addr, remove: '' },
  })
  // A failure means that the wallet has a key, but could not give it to everybody just now.
  return handMissing(room).catch(() => 0)
}

/** Creates an invite link. For one week, anybody who has the link can join. */
export async function inviteLink(slug: string): Promise<string> {
  const { link } = await inviteTo({ slug, days: 7, uses: 0 })
  if (!link) throw new Failure('refused', 'The network did not make a link. Try again.')
  return String(link)
}

interface NewGroup {
  room: string
  slug: string
  name: string
}

/**
 * Creates a group with these members. Then call `sealServer` to give it a key. If the answer was lost, call this again
 * with the same `attempt`, so that there is only one group.
 */
export async function makeGroup(name: string, members: readonly string[], attempt: object = {}): Promise<NewGroup> {
  const obj = { p: 'varnok-group', name: name.trim(), members: members.join(',') }
  const answer = await sendSameRecord(attempt, obj, () => signPost({ path: '/varnok/groups', obj }))
  const shape = record({ room: words, slug: or(words, null), name: or(words, null) })
  const made = readAs(shape, answer)
  if (!made) throw new Failure('refused', 'The network did not make it. Try again.')
  return { room: made.room, slug: made.slug ?? made.room.slice(2), name: made.name ?? obj.name }
}
