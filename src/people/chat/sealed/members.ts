// Who is in a server or group, and how others come in.

import { Failure } from '#common/errors.ts'
import { listOf, or, readAs, record, words } from '#common/shape.ts'
import type { ChatPerson } from '#common/types/chat.ts'
import { sendSameRecord } from '../../reader/same-record.ts'
import { readChat } from '../reading.ts'
import { inviteTo } from '../settings/write.ts'
import { Person } from '../shapes.ts'
import { postSigned, signPost } from '../writing/signed.ts'
import { handMissing } from './handing.ts'
import { knowPeople } from './known-keys.ts'

/** "Ann", "$ann", "1BvBM…aNVN". */
export const personName = ({ addr, name, handle }: ChatPerson): string =>
  name || (handle ? `$${handle}` : `${addr.slice(0, 5)}…${addr.slice(-4)}`)

/** "Ann #7". */
export const personLine = (person: ChatPerson): string =>
  person.number === null ? personName(person) : `${personName(person)} #${person.number}`

/** Finds somebody by "#12", "$sam", a name or an address. */
export async function personOf(who: string): Promise<ChatPerson> {
  const person = readAs(Person, await readChat(`/varnok/who/${encodeURIComponent(who.trim())}`))
  if (!person) throw new Failure('not-found', 'no such person')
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
 * Lets somebody in. Returns how many of the room's keys were handed out just now, or -1 if this wallet has none to hand on or that failed.
 */
export async function addMember(slug: string, person: Pick<ChatPerson, 'addr'>, room: string): Promise<number> {
  await postSigned({
    path: `/boards/${encodeURIComponent(slug)}/settings`,
    obj: { p: 'morvik-board-settings', slug, private: '', add: person.addr, remove: '' },
  })
  const handed = await handMissing(room).catch(() => -1)
  await knowPeople(slug, [person.addr]).catch(() => {})
  return handed
}

/** Makes a link that lets in anyone who opens it, for a week. */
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
 * Makes a group with these addresses. Call `sealServer` next, which gives it a key. If the answer was lost, pass the same `attempt` again:
 * then it is the same group.
 */
export async function makeGroup(name: string, members: readonly string[], attempt: object = {}): Promise<NewGroup> {
  const obj = { p: 'varnok-group', name: name.trim(), members: members.join(',') }
  const answer = await sendSameRecord(attempt, obj, () => signPost({ path: '/varnok/groups', obj }))
  const shape = record({ room: words, slug: or(words, null), name: or(words, null) })
  const made = readAs(shape, answer)
  if (!made) throw new Failure('refused', 'The network did not make it. Try again.')
  return { room: made.room, slug: made.slug ?? made.room.slice(2), name: made.name ?? obj.name }
}
