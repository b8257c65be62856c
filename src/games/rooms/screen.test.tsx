/*
 * Checks what the page makes of a room: the state and layers that `useWorldRoom` feeds, the keys
 * and notes of the chat bar, and the switching off of a world that is out of sight. No connection
 * is opened. `enter` hands the hook a false `join` that keeps the handlers, and `tell` then plays
 * the room by calling them. The chat bar gets plain functions that answer with null for success or
 * with the reason for a refusal.
 */
import { act, cleanup, fireEvent, render, renderHook, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { leaveKeysToInputMethod } from '#ui/page/input-method.ts'
import type { FightLayer } from '../fights/fight-layer.ts'
import type { HuntLayer } from '../hunt/hunt-layer.ts'
import type { PeopleLayer } from '../people/people-layer.ts'
import type { WorldPerson } from './people.ts'
import { worldRoomName } from './room-name.ts'
import { useOnScreen } from './use-on-screen.ts'
import { useWorldRoom } from './use-world-room.ts'
import { WorldChatBar } from './world-chat-bar.tsx'
import type { WorldRoom, WorldRoomHandlers } from './world-room.ts'

// Runs after a failed test as well, so faked timers and a rendered bar that listens for keys don't
// reach the next one.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

const person = (id: string, news: Partial<WorldPerson> = {}): WorldPerson => ({
  id,
  x: 0,
  y: 0,
  z: 0,
  yaw: 0,
  anim: 'stand',
  name: id,
  number: null,
  pfp: null,
  fight: false,
  hp: 100,
  weapon: '',
  level: null,
  look: null,
  ...news,
})
/**
 * A line counts as the player's own if its id is "me", the same id that `YOU` carries.
 */
const line = (id: string, text: string) => ({ id, name: id, number: null, text, x: 0, z: 0, at: 0, mine: id === 'me' })
const YOU = {
  id: 'me',
  signed: true,
  name: null,
  number: null,
  hear: 30,
  voice: 40,
  hp: 100,
  fights: true,
  rank: null,
  hands: ['fists'],
  kit: null,
}

function enter() {
  const rooms: { name: string; handlers: WorldRoomHandlers; close: () => void }[] = []
  // Each join is kept in order, so a test can see which room was left. The returned room has
  // `close` and nothing else, so these tests can't use its other methods.
  const join = (name: string, handlers: WorldRoomHandlers = {}) => {
    const close = vi.fn()
    rooms.push({ name, handlers, close })
    return { close } as unknown as WorldRoom
  }
  const hook = renderHook(({ room }: { room: string | null }) => useWorldRoom(room, join), {
    initialProps: { room: 'oasis' as string | null },
  })
  // Speaks through the handlers of the room that was joined last. `act` lets React apply the
  // changes before the test looks at the result.
  const tell = (news: (handlers: WorldRoomHandlers) => void) => act(() => news(rooms.at(-1)?.handlers ?? {}))
  return { ...hook, rooms, tell }
}

test('the name of a room is the same for everybody', () => {
  expect(worldRoomName('halls', 'abc')).toBe('halls-1a47e90b0bb936c5')
  expect(worldRoomName('halls', 'a', 'b')).toBe(worldRoomName('halls', 'a\0b'))
})

test('parts of a world that load late are told what they have missed', () => {
  const { result, tell } = enter()
  const prize = { id: 'gem', x: 0, y: 0, z: 0, clue: 'Under the oak' }
  tell(({ onYou, onPeople, onRank, onPrize, onFound }) => {
    onYou?.(YOU)
    onPeople?.([person('bob')])
    onPrize?.(prize)
    onPrize?.({ ...prize, id: 'ring' })
    onFound?.({ prize: 'ring', by: 'bob', name: null, number: null, clue: '' })
    const rank = { i: 1, name: 'Bronze I', pips: 2, badge: '', xp: 50, from: 50, next: null, up: true }
    onRank?.({ ...rank, open: ['fists', 'axe'] })
  })
  const people = { people: vi.fn(), clear: vi.fn() }
  const fights = { you: vi.fn(), left: vi.fn() }
  // The layers are attached only after all the news has come, so whatever they receive has been
  // kept by the hook.
  result.current.attach(people as unknown as PeopleLayer)
  const hunt = { prize: vi.fn(), left: vi.fn() }
  result.current.attachFight(fights as unknown as FightLayer)
  result.current.attachHunt(hunt as unknown as HuntLayer)
  // The ring was found before the layer came, so only the gem is handed over.
  expect(hunt.prize.mock.calls).toEqual([[prize]])
  expect(people.people).toHaveBeenCalledWith([person('bob')])
  // The weapons come from the later rank news: its `open` list takes the place of the single
  // "fists" in `YOU`.
  expect(fights.you.mock.calls[0]?.[0]).toMatchObject({ id: 'me', hands: ['fists', 'axe'], rank: { i: 1 } })
})

test('a switch to another room clears its people, but not what was said', () => {
  const { result, tell, rerender, rooms } = enter()
  tell(({ onYou, onPeople, onSay, onTalking }) => {
    onYou?.(YOU)
    onPeople?.([person('bob'), person('cleo')])
    // Of 31 lines, numbered 0 to 30, the last 30 are kept, so the oldest one left is "1".
    for (let at = 0; at < 31; at++) onSay?.(line('bob', `${at}`))
    onTalking?.('bob', true)
    onTalking?.('ghost', true)
    onTalking?.('me', true)
  })
  // "ghost" is not among the people, so it is shown as "someone". The player's own voice sets
  // `talking` and is left out of `speaking`.
  expect(result.current).toMatchObject({ others: 2, me: 'me', talking: true, speaking: ['bob', 'someone'] })
  expect([result.current.chat.length, result.current.chat[0]?.text]).toEqual([30, '1'])
  rerender({ room: 'halls' })
  expect(rooms.map(({ name }) => name)).toEqual(['oasis', 'halls'])
  expect(rooms[0]?.close).toHaveBeenCalledOnce()
  // `me` is empty until the new room has sent its greeting, but `signed` stays true in the
  // meantime, as does the chat.
  expect(result.current).toMatchObject({ others: 0, me: null, talking: false, speaking: [], signed: true })
  expect(result.current.chat).toHaveLength(30)
})

function openBar(onSay = vi.fn(async (): Promise<string | null> => null)) {
  const onTalk = vi.fn(async (): Promise<string | null> => null)
  const lines = [line('me', 'Hello'), line('bob', 'Hi')].map((one, key) => ({ ...one, key }))
  // Four speakers are one more than the bar names, which gives "Ann, Bob, Cleo and 1 more".
  const speaking = ['Ann', 'Bob', 'Cleo', 'Dan']
  const props = { lines, people: 1, signed: false, talking: false, note: null, speaking, onSay, onTalk }
  render(<WorldChatBar {...props} />)
  return { onSay, onTalk }
}

test('"T" opens the chat line, Enter sends it, and a refused line stays in the field', async () => {
  // Has to be in place before the keys are pressed, so that the Enter with key code 229 doesn't
  // send the line.
  leaveKeysToInputMethod()
  const { onSay } = openBar(vi.fn(async () => 'Sign in to talk; visitors are seen, not heard.'))
  screen.getByText('One other person here · a visitor: seen, not heard')
  screen.getByText('Ann, Bob, Cleo and 1 more are talking')
  screen.getByText('You')
  fireEvent.keyDown(document.body, { key: 'T' })
  const box = screen.getByRole('textbox')
  fireEvent.change(box, { target: { value: ' hello ' } })
  // This Enter only chooses a word, as when somebody writes Japanese.
  fireEvent.keyDown(box, { key: 'Enter', keyCode: 229 })
  fireEvent.keyDown(box, { key: 'Enter' })
  await screen.findByText('Sign in to talk; visitors are seen, not heard.')
  // One call shows that only the second Enter sent something. The text goes out trimmed, while the
  // field keeps it just as it was typed.
  expect([onSay.mock.calls, (box as HTMLInputElement).value]).toEqual([[['hello']], ' hello '])
})

test('the reason of a refusal disappears with the next line that is sent, or when the player speaks again', async () => {
  const { onSay, onTalk } = openBar(vi.fn(async () => null))
  const note = () => screen.queryByText('Finding the others…')
  const say = () => fireEvent.click(screen.getAllByRole('button', { name: /Say/ })[0] as HTMLElement)
  // The first click only opens the field; later clicks on the same button send what is in it.
  say()
  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'hello' } })
  // Only the next call is refused; after it, the function answers null again.
  onSay.mockResolvedValueOnce('Finding the others…')
  await act(async () => say())
  expect(note()).not.toBeNull()
  // The refused "hello" is still in the field, so another click sends it again.
  await act(async () => say())
  expect(note()).toBeNull()

  onTalk.mockResolvedValueOnce('Finding the others…')
  const hold = async (type: string) =>
    act(async () => void fireEvent(document.body, new KeyboardEvent(type, { key: 'v', bubbles: true })))
  // The refusal answers the key press. Letting go of the key must not wipe the reason, or the
  // player would hardly see it; the next press does.
  for (const type of ['keydown', 'keyup']) await hold(type)
  expect(note()).not.toBeNull()
  await hold('keydown')
  expect(note()).toBeNull()
})

test('the microphone closes when V is let go, even if the player has begun to type by then', () => {
  const { onTalk } = openBar()
  fireEvent.keyDown(document.body, { key: 'v' })
  fireEvent.click(screen.getAllByRole('button', { name: /Say/ })[0] as HTMLElement)
  // By now the focus is in the field, where V is normally just a letter. The release still has to
  // count, or the microphone would stay open.
  fireEvent.keyUp(screen.getByRole('textbox'), { key: 'v' })
  expect(onTalk.mock.calls).toEqual([[true], [false]])
})

test('"V" talks while it is held, but not in a text field or with Control, nor once the window loses the focus', () => {
  const { onTalk } = openBar()
  fireEvent.keyDown(document.body, { key: 'v', ctrlKey: true })
  fireEvent.keyDown(document.body, { key: 'v' })
  // A held key repeats, and these repeats must not call `onTalk` again.
  fireEvent.keyDown(document.body, { key: 'v', repeat: true })
  expect(onTalk.mock.calls).toEqual([[true]])
  // A window without the focus gets no key release, so losing the focus has to end the talking
  // itself.
  fireEvent.blur(window)
  expect(onTalk.mock.calls).toEqual([[true], [false]])
  fireEvent.click(screen.getByRole('button', { name: /Say/ }))
  fireEvent.keyDown(screen.getByRole('textbox'), { key: 'v' })
  expect(onTalk.mock.calls).toHaveLength(2)
})

test('a world is switched off after some seconds out of sight, and on again when it is shown', () => {
  vi.useFakeTimers()
  const element = document.createElement('div')
  // The test page has no layout, so the width is made up: 0 stands for hidden, 400 for shown.
  const box = vi.spyOn(element, 'getBoundingClientRect').mockReturnValue({ width: 0 } as DOMRect)
  const ref = { current: element }
  const { result } = renderHook(() => useOnScreen(ref))
  // After 5.5 seconds the world is still on, and after 6.5 it is off. Coming back takes no more
  // than one second, so a short absence costs nothing.
  act(() => vi.advanceTimersByTime(5500))
  expect(result.current).toBe(true)
  act(() => vi.advanceTimersByTime(1000))
  expect(result.current).toBe(false)
  box.mockReturnValue({ width: 400 } as DOMRect)
  act(() => vi.advanceTimersByTime(1000))
  expect(result.current).toBe(true)
})
