import { act, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { unixNow } from '#common/clock.ts'
import { useRequest } from '#common/request.ts'
import { readAs } from '#common/shape.ts'
import type { ChatMessage, ChatRoom } from '#common/types/chat.ts'
import { messagesPath } from '#people/chat/forms.ts'
import { keptAnswerFor } from '#people/chat/kept/pages.ts'
import { Message } from '#people/chat/shapes.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { CHAT_WALLET, IDENTITY } from '../../../../test/samples.ts'
import { roomInSight } from '../chat.ts'
import { useRoom } from './use-room.ts'

/**
 * Holds what the latest useRequest call returned. The arrow function in afterEach looks it up when
 * it runs, so it calls the value that the finished test has set, not this empty one.
 */
let restore = () => {}
afterEach(() => restore())

test('a message that comes between the first read and the live stream is shown', async () => {
  fakeFacade({ wallet: CHAT_WALLET })
  // Each request for messages stays open until the test calls its entry here, so the test decides
  // when a reading ends.
  const answers: ((messages: object[]) => void)[] = []
  restore = useRequest(async (url) => {
    if (!url.includes('/messages')) return Response.json({ token: 't', addr: IDENTITY.address })
    return new Promise((resolve) => answers.push((messages) => resolve(Response.json({ messages }))))
  })
  const place = { room: 'dm:a:b', kind: 'dm', otherPub: null } as ChatRoom
  const { result, unmount } = renderHook(() => useRoom(place, IDENTITY.address))
  await waitFor(() => expect(answers).toHaveLength(1))
  // The stream connects while the first reading is unanswered, which starts a second one. The
  // first then ends with an empty page, and that must not keep the message of the second from the
  // screen.
  act(() => roomInSight()?.connected())
  await waitFor(() => expect(answers).toHaveLength(2))
  await act(async () => answers[0]?.([]))
  await act(async () => answers[1]?.([{ id: 1, room: place.room, body: 'bring an umbrella' }]))
  await waitFor(() =>
    expect(result.current.lines?.map(({ words }) => words)).toEqual([expect.stringMatching(/bring an umbrella$/)]),
  )
  unmount()
})

test('messages that came while a room was open can also be read without a connection', async () => {
  fakeFacade({ wallet: CHAT_WALLET })
  const said = [{ id: 1, room: 'dm:a:c', body: 'where is it' }]
  restore = useRequest(async (url) => {
    if (!url.includes('/messages')) return Response.json({ token: 't', addr: IDENTITY.address })
    // With after=1 only message 2 is sent; without the parameter, 0 lets every message through.
    const after = Number(/after=(\d+)/.exec(url)?.[1] ?? 0)
    return Response.json({ messages: said.filter(({ id }) => id > after) })
  })
  const place = { room: 'dm:a:c', kind: 'dm', otherPub: null } as ChatRoom
  const { result, unmount } = renderHook(() => useRoom(place, IDENTITY.address))
  await waitFor(() => expect(result.current.lines).toHaveLength(1))
  // The message must also be in the network's answers, because the reading on leaving the room
  // fetches it from there.
  said.push({ id: 2, room: 'dm:a:c', body: 'behind the green door' })
  act(() => roomInSight()?.heard(readAs(Message, said[1]) as ChatMessage))
  await waitFor(() => expect(result.current.lines).toHaveLength(2))
  // The hook has heard a message, so unmounting calls leaveRoom. Nothing waits for the reading
  // that this starts, so the stored copy has to be polled for.
  unmount()
  await waitFor(async () => expect(await keptAnswerFor(messagesPath(place.room))).toMatchObject({ messages: said }))
})

test('messages that were deleted while there was no connection disappear when it is back', async () => {
  fakeFacade({ wallet: CHAT_WALLET })
  const room = 'dm:a:d'
  // Messages 1 and 2 are long past and message 3 is from now. Both 2 and 3 will be missing from
  // the next reading, but only the old one may disappear.
  let said = ['free coins', 'send me 0.1 BSV', 'do not'].map((body, at) => ({
    id: at + 1,
    room,
    body,
    ts: at === 2 ? unixNow() : 1,
  }))
  restore = useRequest(async (url) =>
    Response.json(url.includes('/messages') ? { messages: said } : { token: 't', addr: IDENTITY.address }),
  )
  const place = { room, kind: 'dm', otherPub: null } as ChatRoom
  const { result, unmount } = renderHook(() => useRoom(place, IDENTITY.address))
  await waitFor(() => expect(result.current.lines).toHaveLength(3))
  said = said.filter(({ id }) => id === 1)
  act(() => roomInSight()?.connected())
  // A message from a moment ago may not have reached all of the network yet.
  await waitFor(() => expect(result.current.lines?.map(({ id }) => id)).toEqual([1, 3]))
  unmount()
})

test('a message that the user sends while the live stream is broken hides none that came before it', async () => {
  const room = `dm:a:${IDENTITY.address}`
  fakeFacade({
    wallet: {
      ...CHAT_WALLET,
      dmLock: 'box',
      dmUnlock: async (box) => box,
      varnokSeal: { id: '', box: '' },
    },
  })
  restore = useRequest(async (url, init) => {
    if (url.includes('/api/session')) return Response.json({ token: 't', addr: IDENTITY.address })
    // Both answers share these fields and differ in the id: 4 for the page, 9 for the message just
    // sent. The gap leaves room for messages 5 to 8 from others.
    const message = { room, from: IDENTITY.address, enc: '1', body: 'box' }
    return init?.method === 'POST'
      ? Response.json({ message: { ...message, id: 9 } })
      : Response.json({ messages: [{ ...message, id: 4 }] })
  })
  const place = { room, kind: 'dm', otherPub: IDENTITY.pub } as ChatRoom
  const { result, unmount } = renderHook(() => useRoom(place, IDENTITY.address))
  await waitFor(() => expect(result.current.lines).toHaveLength(1))
  await act(() => result.current.say('hello?'))
  expect(result.current.lines?.map(({ id }) => id)).toEqual([4, 9])
  // What came after message 4 is read once the stream is back.
  expect(roomInSight()?.newest()).toBe(4)
  unmount()
})

test('a user who was removed from a group is told so in plain words', async () => {
  fakeFacade({ wallet: CHAT_WALLET })
  // Only the messages are refused, while the session still works. The hook recognises the phrase
  // in the error and shows its own sentence instead.
  restore = useRequest(async (url) =>
    url.includes('/messages')
      ? Response.json({ error: 'not your conversation' }, { status: 403 })
      : Response.json({ token: 't', addr: IDENTITY.address }),
  )
  const place = { room: 'dm:a:e', kind: 'dm', otherPub: null } as ChatRoom
  const { result, unmount } = renderHook(() => useRoom(place, IDENTITY.address))
  await waitFor(() => expect(result.current.error).toBe('You are no longer in this conversation.'))
  unmount()
})
