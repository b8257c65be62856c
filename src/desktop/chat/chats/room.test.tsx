import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { announce } from '#common/events.ts'
import { useRequest } from '#common/request.ts'
import type { ChatRoom } from '#common/types/chat.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { CHAT_WALLET, IDENTITY } from '../../../../test/samples.ts'
import { forgetChat } from '../chat.ts'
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

beforeEach(() => {
  messages = []
  fakeFacade({
    wallet: {
      ...CHAT_WALLET,
      dmLock: 'sealed',
      varnokSeal: { id: '', box: '' },
    },
  })
  announce('quenrix:signer')
  restore = useRequest(async (url, init) => {
    if (url.includes('/api/session')) return Response.json({ token: 't', addr: IDENTITY.address })
    if (init?.method !== 'POST') return Response.json({ messages })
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
const open = (me = IDENTITY.address) =>
  render(<Room place={place} note="" me={me} onBack={nothing} onFull={nothing} onPicture={nothing} />)
const field = () => screen.getByRole<HTMLTextAreaElement>('textbox')

test('what could not be sent stands there for whoever left the room meanwhile, and is not sent twice', async () => {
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

test("a stranger's host gives them a face only after the user has answered", async () => {
  const pfp = 'https://tracker.example/for-ann.png'
  const from = (id: number, who: string) => ({ id, from: who, room: place.room, ts: id, body: 'Hi!', pfp })
  const asked = () => document.querySelectorAll('img[src*="tracker"]').length
  messages = [from(1, 'b')]
  const { unmount } = open()
  await screen.findByText(/Hi!/)
  expect(asked()).toBe(0)
  unmount()
  messages = [from(1, 'b'), from(2, IDENTITY.address)]
  open()
  await waitFor(() => expect(asked()).toBeGreaterThan(0))
})
