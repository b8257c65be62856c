import { expect, test } from 'vitest'
import { unixNow } from '#common/clock.ts'
import type { ChatServer, ServerPrefs } from '#common/types/chat.ts'
import { isWorthANotice } from './notify.ts'

const TEA: ChatServer = {
  slug: 'TEA',
  name: 'Tea',
  description: null,
  private: true,
  mine: false,
  own: false,
  member: false,
}

interface Case {
  room?: string
  text?: string | null
  server?: Partial<ChatServer>
  joined?: string[]
  wish?: ServerPrefs
  muted?: number
}

test.each<[string, Case, boolean]>([
  ['to the user alone is announced', { room: 'dm:1A:1B' }, true],
  ['from somebody who is muted for good is not announced', { room: 'dm:1A:1B', muted: 0 }, false],
  ['in the general room is not announced', { room: 'global' }, false],
  ['in a joined server is announced', { joined: ['TEA'] }, true],
  ['in a server that the user is a member of is announced', { server: { member: true } }, true],
  ['in a server that the user has not joined is not announced', {}, false],
  ['in a server of another app is not announced', { joined: ['TEA'], server: { apps: ['hexrel'] } }, false],
  ['in a muted server is not announced', { joined: ['TEA'], wish: { mutedUntil: unixNow() + 60 } }, false],
  ['in a server that is no longer muted is announced', { joined: ['TEA'], wish: { mutedUntil: unixNow() - 60 } }, true],
  ['in a muted channel is not announced', { joined: ['TEA'], muted: 0 }, false],
  ['that mentions the user is announced', { joined: ['TEA'], wish: { notify: 'mentions' }, text: 'hey @ADA!' }, true],
  ['that mentions #72 is announced', { joined: ['TEA'], wish: { notify: 'mentions' }, text: '@#72 look' }, true],
  ['is not announced without a wanted mention', { joined: ['TEA'], wish: { notify: 'mentions' }, text: 'ada' }, false],
  ['is not announced if no mention can be read', { joined: ['TEA'], wish: { notify: 'mentions' }, text: null }, false],
  ['is not announced if its server is silenced', { joined: ['TEA'], wish: { notify: 'none' }, text: '@ada' }, false],
])('a message %s', (_, { room = 'b:TEA/leaves', text = 'x', server, joined = [], wish, muted }, expected) => {
  const around = {
    servers: new Map([['TEA', { ...TEA, ...server }]]),
    joined: new Set(joined),
    prefs: {
      servers: new Map(wish && [['TEA', wish]]),
      rooms: new Map(muted === undefined ? [] : [[room, { mutedUntil: muted }]]),
    },
    names: ['ada', '#72', '72', '1ada'],
  }
  expect(isWorthANotice(room, text, around)).toBe(expected)
})
