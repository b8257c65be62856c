import { expect, test } from 'vitest'
import { setHosts } from '#common/hosts.ts'
import { invitationAt, parseJoinLink } from './join-link.ts'

// A slug has at most 8 characters and a code at least 8, so "room12345" and "abc1234" both give
// null.
test.each([
  ['https://chat.example/join/tea', { slug: 'TEA', code: null }],
  [' http://www.chat.example/join/tea/abcd1234/?a#b ', { slug: 'TEA', code: 'abcd1234' }],
  ['QUENRIX:varnok/join/room1234', { slug: 'ROOM1234', code: null }],
  ['quenrix://varnok/join/room12345', null],
  ['https://chat.example/join/tea/abc1234', null],
  ['https://chat.example.evil.example/join/tea', null],
  ['https://chat.example/rooms', null],
])('the link %s is read as %j', (text, link) => {
  setHosts({ chatSite: 'https://chat.example' })
  expect(parseJoinLink(text)).toEqual(link)
})

test.each([
  ['join:TEA/abcd1234', { slug: 'TEA', code: 'abcd1234' }],
  ['join:TEA', { slug: 'TEA', code: null }],
  ['b:TEA', null],
])('the place %s in the chat is read as %j', (place, invitation) => expect(invitationAt(place)).toEqual(invitation))
