import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { announce } from '#common/events.ts'
import { useRequest } from '#common/request.ts'
import { readAs } from '#common/shape.ts'
import type { ChatMessage, ChatRoom } from '#common/types/chat.ts'
import { answeredPeople } from '#people/chat/answered.ts'
import { Message } from '#people/chat/shapes.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { person } from '../../../../test/person.ts'
import { CHAT_WALLET, IDENTITY, sealOf } from '../../../../test/samples.ts'
import { forgetChat, roomInSight } from '../chat.ts'
import { Chats } from './chats.tsx'
import { Room } from './room.tsx'

const place = {
  room: `dm:a:${IDENTITY.address}`,
  kind: 'dm',
  other: 'b',
  otherName: 'Mira',
  otherPub: IDENTITY.pub,
} as ChatRoom
let restore = () => {}
let answer: ((response: Response) => void) | null = null
let messages: object[] = []
let rooms: object[] = []
let urls: string[] = []

beforeEach(() => {
  messages = []
  urls = []
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(readonly tell: (seen: { isIntersecting: boolean }[]) => void) {}
      observe = () => this.tell([{ isIntersecting: true }])
      disconnect() {}
    },
  )
  fakeFacade({
    wallet: {
      ...CHAT_WALLET,
      varnokKept: sealOf(() => IDENTITY.address),
      dmLock: 'sealed',
      dmUnlock: (box) => box,
      varnokSeal: { id: '', box: '' },
    },
  })
  announce('quenrix:signer')
  restore = useRequest(async (url, init) => {
    urls.push(url)
    if (url.includes('/api/session')) return Response.json({ token: 't', addr: IDENTITY.address })
    if (init?.method !== 'POST') return Response.json({ messages, rooms, me: IDENTITY.address })
    return new Promise((resolve) => {
      answer = resolve
    })
  })
})
afterEach(() => {
  cleanup()
  restore()
  forgetChat()
})

const nothing = () => {}
const around = { note: '', me: IDENTITY.address, onBack: nothing, onFull: nothing, onPicture: nothing }
const open = (me = IDENTITY.address) => render(<Room {...around} place={place} me={me} />)
const field = () => screen.getByRole<HTMLTextAreaElement>('textbox')

test('a message that fails while its user is elsewhere is in the field when they come back, and only for them', async () => {
  const { unmount } = open()
  fireEvent.change(field(), { target: { value: 'on my way' } })
  fireEvent.click(screen.getByRole('button', { name: 'Send' }))
  unmount()
  open()
  expect([field().value, field().readOnly]).toEqual(['on my way', true])
  await waitFor(() => expect(answer).not.toBeNull())
  await act(async () => answer?.(Response.json({ error: 'Slow down.' }, { status: 429 })))
  await screen.findByText('Slow down.')
  expect([field().value, field().readOnly]).toEqual(['on my way', false])
  cleanup()
  open('another identity')
  expect(field().value).toBe('')
  cleanup()
  forgetChat()
  open()
  expect(field().value).toBe('')
})

test("a chat comes with a warning if the network names a key that is not from the other person's wallet", () => {
  const warning = /a key for Mira that is not from their wallet/
  open()
  expect(screen.queryByText(warning)).toBeNull()
  cleanup()
  render(<Room {...around} place={{ ...place, otherPub: person('eve').pub }} />)
  screen.getByText(warning)
})

test("a stranger's picture is only loaded after the user has answered them, also in the list of chats", async () => {
  const pfp = 'https://tracker.example/for-ann.png'
  const from = (id: number, who: string) => ({ id, from: who, room: place.room, ts: id, body: 'Hi!', pfp })
  const asked = () => urls.filter((url) => url === pfp).length
  rooms = [{ ...place, otherPfp: pfp }]
  const showList = async () => {
    cleanup()
    render(<Chats onFull={nothing} onPicture={nothing} />)
    await screen.findByRole('button', { name: /Mira/ })
  }
  messages = [from(1, 'b')]
  open()
  await screen.findByText(/Hi!/)
  expect(asked()).toBe(0)
  await showList()
  expect(asked()).toBe(0)
  cleanup()
  messages = [from(1, 'b'), from(2, IDENTITY.address)]
  open()
  await waitFor(() => expect(asked()).toBeGreaterThan(0))
  await waitFor(async () => expect((await answeredPeople()).size).toBe(1))
  await showList()
  expect(asked()).toBe(1)
})

test('a stranger who writes for the first time is shown with their number until the user has answered', async () => {
  const line = (id: number, from: string) => ({ id, from, room: place.room, ts: id, body: 'Hi!' })
  const openFake = () => render(<Room {...around} place={{ ...place, other: 'c', otherNumber: 8801 }} />)
  messages = [line(1, 'c')]
  openFake()
  expect((await screen.findByText(/Anybody can take any name/)).textContent).toContain('#8801')
  cleanup()
  messages = [line(1, 'c'), line(2, IDENTITY.address)]
  openFake()
  await waitFor(async () => expect((await answeredPeople()).has('c')).toBe(true))
  expect(screen.queryByText(/Anybody can take any name/)).toBeNull()
})

test('a group that somebody else made comes with a warning until the user has written there', async () => {
  const group = { room: 'b:MIRA', kind: 'board', slug: 'MIRA', name: 'Mira', group: true } as ChatRoom
  const line = (id: number, from: string) => ({ id, from, name: 'Mira', room: group.room, ts: id, body: 'Hi!' })
  const openGroup = () => render(<Room {...around} place={group} />)
  messages = [line(1, 'b')]
  openGroup()
  await screen.findByText('Do you know these people?')
  cleanup()
  messages = [line(1, 'b'), line(2, IDENTITY.address)]
  openGroup()
  await waitFor(async () => expect((await answeredPeople()).has(group.room)).toBe(true))
  expect(screen.queryByText('Do you know these people?')).toBeNull()
})

test('a message whose answer was lost leaves the field once it appears in the room', async () => {
  const line = (id: number, body: string) => ({ id, from: IDENTITY.address, room: place.room, ts: id, body, enc: '1' })
  messages = [line(1, 'on my way')]
  open()
  await screen.findByText(/on my way/)
  fireEvent.change(field(), { target: { value: 'on my way' } })
  fireEvent.click(screen.getByRole('button', { name: 'Send' }))
  await waitFor(() => {
    // Each reader is asked in turn.
    answer?.(Response.json({}, { status: 502 }))
    expect(field().readOnly).toBe(false)
  })
  // The older message with the same words is not the one that was just sent.
  expect(field().value).toBe('on my way')
  await act(async () => roomInSight()?.heard(readAs(Message, line(2, 'on my way')) as ChatMessage))
  await waitFor(() => expect(field().value).toBe(''))
})

test('a group cannot be made while somebody is typed but not added yet', async () => {
  render(<Chats onFull={nothing} onPicture={nothing} />)
  fireEvent.click(await screen.findByRole('button', { name: /New group/ }))
  fireEvent.change(await screen.findByLabelText('Name'), { target: { value: 'Tea' } })
  const make = screen.getByRole<HTMLButtonElement>('button', { name: 'Make the group' })
  const find = (value: string) => fireEvent.change(screen.getByPlaceholderText(/#12/), { target: { value } })
  find('#12')
  expect(make.disabled).toBe(true)
  find('')
  expect(make.disabled).toBe(false)
})
