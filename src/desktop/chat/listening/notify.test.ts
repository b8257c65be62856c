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
  ['said to the user', { room: 'dm:1A:1B' }, true],
  ['by somebody muted for good', { room: 'dm:1A:1B', muted: 0 }, false],
  ['in the general room', { room: 'global' }, false],
  ['in a joined server', { joined: ['TEA'] }, true],
  ['in one that the user is in', { server: { member: true } }, true],
  ['in a stranger’s one', {}, false],
  ['where the chat does not show it', { joined: ['TEA'], server: { apps: ['hexrel'] } }, false],
  ['while it is muted', { joined: ['TEA'], wish: { mutedUntil: unixNow() + 60 } }, false],
  ['after that', { joined: ['TEA'], wish: { mutedUntil: unixNow() - 60 } }, true],
  ['in a muted channel', { joined: ['TEA'], muted: 0 }, false],
  ['by name, where only that counts', { joined: ['TEA'], wish: { notify: 'mentions' }, text: 'hey @ADA!' }, true],
  ['by number', { joined: ['TEA'], wish: { notify: 'mentions' }, text: '@#72 look' }, true],
  ['without a name there', { joined: ['TEA'], wish: { notify: 'mentions' }, text: 'ada' }, false],
  ['unreadable there', { joined: ['TEA'], wish: { notify: 'mentions' }, text: null }, false],
  ['where nothing is wanted', { joined: ['TEA'], wish: { notify: 'none' }, text: '@ada' }, false],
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
