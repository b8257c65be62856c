/*
 * Checks how two listings of a person are matched and what is said after somebody was added. Each
 * row lays a few changed fields over one sample person.
 */
import { expect, test } from 'vitest'
import type { ChatPerson } from '#common/types/chat.ts'
import { addedText, isSamePerson } from './who.ts'

const SAM: ChatPerson = { addr: '1Sam', name: 'Sam', handle: 'sam', number: 7, pfp: null }

// In the last row the addresses 1A and 1B differ, and the shared identity alone makes them one
// person.
test.each<[Partial<ChatPerson>, Partial<ChatPerson>, boolean]>([
  [{}, {}, true],
  [{ addr: '1Other' }, {}, false],
  [{ addr: '1Account', identity: '1Sam' }, {}, true],
  [{}, { addr: '1Account', identity: '1Sam' }, true],
  [{ addr: '1A', identity: '1Sam' }, { addr: '1B', identity: '1Sam' }, true],
])('%o and %o are one person: %s', (one, other, expected) => {
  expect(isSamePerson({ ...SAM, ...one }, { ...SAM, ...other })).toBe(expected)
})

// The order of the checks shows in the second row: 2 keys were handed out, but somebody who has
// not signed in is still told to do that first.
test.each<[Partial<ChatPerson>, number, boolean, string]>([
  [{}, 1, false, 'Added Sam #7. They get the key with everyone when it is sealed.'],
  [{ signedIn: false }, 2, true, 'Added Sam #7. They have not signed in yet: they get the key the first time'],
  [{}, 1, true, 'Added Sam #7: they can read it now.'],
  [{}, 0, true, 'Added Sam #7.'],
  [{}, -1, true, 'Added Sam #7. This wallet does not hold its key, so a member'],
])('says whether an added person can read the room: %o, %i keys, sealed: %s', (person, handed, sealed, text) => {
  expect(addedText({ ...SAM, ...person }, handed, sealed)).toContain(text)
})
