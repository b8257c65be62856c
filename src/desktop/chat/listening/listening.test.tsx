import { fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { useRequest } from '#common/request.ts'
import { readStored } from '#common/storage/storage.ts'
import { clearNotices } from '#ui/notices/notices.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { CHAT_WALLET, IDENTITY } from '../../../../test/samples.ts'
import { changeChat, chatNow, forgetChat } from '../chat.ts'
import { ChatKey } from '../chat-key.tsx'
import { listenForUser } from './listening.ts'

let restore = () => {}
afterEach(() => {
  forgetChat()
  restore()
})

test('messages that came while the live stream was broken are announced, and none twice', async () => {
  fakeFacade({
    wallet: { ...CHAT_WALLET, dmUnlock: 'bring an umbrella' },
    app: { notifyNative: true },
  })
  changeChat({ me: IDENTITY.address })
  const room = `dm:a:${IDENTITY.address}`
  const streams: ReadableStreamDefaultController<Uint8Array>[] = []
  let unread = 1
  let ts = 100
  let asked = 0
  restore = useRequest(async (url) => {
    if (url.includes('/api/session')) return Response.json({ token: 't', addr: IDENTITY.address })
    if (url.includes('/chat/stream'))
      return new Response(new ReadableStream({ start: (controller) => void streams.push(controller) }))
    if (!url.includes('/chat/rooms')) return Response.json({ messages: [] })
    asked++
    return Response.json({
      me: IDENTITY.address,
      rooms: [{ room, kind: 'dm', otherName: 'Mira', unread, last: { ts } }],
    })
  })
  const told = () => JSON.parse(readStored('quenrix.notify.v1') ?? '[]').map(({ title }: { title: string }) => title)

  const stop = listenForUser()
  await vi.waitFor(() => expect(streams).toHaveLength(1))
  expect(told()).toEqual(['1 new from Mira'])
  unread++
  const msg = { id: 7, ts: 200, room, from: 'a', pub: IDENTITY.pub, name: 'Mira', enc: '1', body: 'box' }
  streams[0]?.enqueue(new TextEncoder().encode(`data: ${JSON.stringify({ room, msg })}\n\n`))
  await vi.waitFor(() => expect(told()).toEqual(['Mira · to you', '1 new from Mira']))

  // The stream breaks three times. Meanwhile: nothing new; two more messages; the user reads them all, and a new one
  // comes.
  for (const next of [[2, 200] as const, [4, 300] as const, [1, 400] as const]) {
    ;[unread, ts] = next
    const before = { asked, streams: streams.length }
    streams.at(-1)?.close()
    await vi.waitFor(() => {
      // This ends the pause before the next connection.
      window.dispatchEvent(new Event('online'))
      expect(streams.length).toBeGreaterThan(before.streams)
    })
    await vi.waitFor(() => expect(asked).toBeGreaterThan(before.asked))
  }
  const all = ['1 new from Mira', '4 new from Mira', 'Mira · to you', '1 new from Mira']
  await vi.waitFor(() => expect(told()).toEqual(all))
  stop()
})

test('if hundreds of strangers have written, only the newest 50 get notices', async () => {
  fakeFacade({ wallet: CHAT_WALLET, app: { notifyNative: true } })
  clearNotices()
  changeChat({ me: IDENTITY.address })
  const rooms = Array.from({ length: 300 }, (_, n) => ({
    room: `dm:${n}:${IDENTITY.address}`,
    kind: 'dm',
    otherName: `Stranger ${n}`,
    unread: 1,
    last: { ts: 1_000 - n },
  }))
  restore = useRequest(async (url) => {
    if (url.includes('/api/session')) return Response.json({ token: 't', addr: IDENTITY.address })
    if (url.includes('/chat/stream')) return new Response(new ReadableStream())
    return Response.json(url.includes('/chat/rooms') ? { me: IDENTITY.address, rooms } : { messages: [] })
  })
  const told = () => JSON.parse(readStored('quenrix.notify.v1') ?? '[]').map(({ title }: { title: string }) => title)
  const stop = listenForUser()
  await vi.waitFor(() => expect(told()).toEqual(rooms.slice(0, 50).map(({ otherName }) => `1 new from ${otherName}`)))
  stop()
})

test('a message in a public server does not lead to the tab "Chats", which has no public servers', async () => {
  fakeFacade({ wallet: CHAT_WALLET, app: { notifyNative: true } })
  clearNotices()
  changeChat({ me: IDENTITY.address })
  const msg = { id: 8, ts: 200, room: 'b:TEA', from: 'a', name: 'Mira', body: 'the kettle is on' }
  const stream = new TextEncoder().encode(`data: ${JSON.stringify({ room: msg.room, msg })}\n\n`)
  restore = useRequest(async (url) => {
    if (url.includes('/api/session')) return Response.json({ token: 't', addr: IDENTITY.address })
    if (url.includes('/chat/stream'))
      return new Response(new ReadableStream({ start: (controller) => controller.enqueue(stream) }))
    return Response.json({ messages: [], rooms: [], boards: [{ slug: 'TEA', private: false, member: true }] })
  })
  const stop = listenForUser()
  render(<ChatKey phone />)
  fireEvent.click(await screen.findByRole('button', { name: 'Varnok, 1 new' }))
  expect(chatNow()).toMatchObject({ open: true, tab: 'general' })
  stop()
})

test('messages that were deleted from the general room while a phone slept disappear when it wakes', async () => {
  fakeFacade({ wallet: CHAT_WALLET })
  changeChat({ me: IDENTITY.address })
  const streams: ReadableStreamDefaultController<Uint8Array>[] = []
  let ids = [1, 2, 3]
  restore = useRequest(async (url) => {
    if (url.includes('/api/session')) return Response.json({ token: 't', addr: IDENTITY.address })
    if (url.includes('/chat/stream'))
      return new Response(new ReadableStream({ start: (controller) => void streams.push(controller) }))
    const after = Number(/after=(\d+)/.exec(url)?.[1] ?? 0)
    const messages = ids.filter((id) => id > after).map((id) => ({ id, room: 'global', body: `line ${id}` }))
    return Response.json({ messages })
  })
  const stop = listenForUser()
  await vi.waitFor(() => expect(streams).toHaveLength(1))
  expect(chatNow().lines.map(({ id }) => id)).toEqual([1, 2, 3])
  ids = [1, 3]
  streams[0]?.close()
  await vi.waitFor(() => {
    window.dispatchEvent(new Event('online'))
    expect(chatNow().lines.map(({ id }) => id)).toEqual([1, 3])
  })
  stop()
})
