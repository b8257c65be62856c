/*
 * Checks what the assistant keeps between sessions and what it sends with a question.
 * Conversations and profiles go through `localStorage`, sealed and opened by a fake wallet whose
 * "box " prefix makes sealed text easy to recognise. The later tests skip storage: they pass
 * conversations straight to `buildOutgoing` or `earlierExchanges` and look at the messages and
 * memories that come out. The wallet and the storage are shared, so both are set up again before
 * each test.
 */
import '../../../../../test/page-in-node.ts'
import { beforeEach, expect, test } from 'vitest'
import { Failure } from '#common/errors.ts'
import { fakeFacade } from '../../../../../test/fake-facade.ts'
import type { Convo, Turn } from '../conversation.ts'
import { fitting, loadChats, saveChats } from './conversations.ts'
import { buildOutgoing, earlierExchanges } from './outgoing.ts'
import { DEFAULT_PROFILE, loadProfile, saveProfile } from './profile.ts'

const ANN = { address: 'ann', pub: '02' }
const facade = fakeFacade()
beforeEach(() => {
  localStorage.clear()
  facade.set({
    wallet: { identityAddress: ANN, oramelSeal: (text) => `box ${text}`, oramelOpen: (box) => box.replace('box ', '') },
  })
})

const turn = (q: string, a: string, more: Partial<Turn> = {}): Turn => ({ q, a, pages: [], ...more })
const convo = (id: string, t: number, said: Turn[] = [], more: Partial<Convo> = {}): Convo => ({
  id,
  t,
  said,
  title: id,
  persona: 'oramel',
  swaps: [],
  ...more,
})

test('conversations that an older version stored unsealed are read, and sealed at once', async () => {
  // The entry lacks an answer, a time and a title, and 'odd' is no conversation at all. Loading
  // fills the gaps with '' and 0 and drops the odd one, so one bad entry doesn't cost the user the
  // rest.
  localStorage.setItem('quenrix.oramel.chats.ann', JSON.stringify([{ id: 'a', said: [{ q: 'Hello?' }] }, 'odd']))
  expect(await loadChats('ann')).toEqual([convo('a', 0, [turn('Hello?', '')], { title: '' })])
  expect(localStorage.getItem('quenrix.oramel.chats.ann')).toMatch(/^sealed:box \[/)
})

test('a profile that cannot be opened is not overwritten, and another identity cannot overwrite it either', async () => {
  await saveProfile('ann', { ...DEFAULT_PROFILE, note: 'I mend boats' })
  const kept = localStorage.getItem('quenrix.oramel.you.ann')
  // From here opening fails, so `loadProfile` falls back to the default. Saving that default must
  // leave the stored text alone, or a passing fault would erase the user's note.
  facade.set({ wallet: { oramelOpen: new Failure('damaged', 'No.') } })
  expect(await loadProfile('ann')).toEqual(DEFAULT_PROFILE)
  await saveProfile('ann', DEFAULT_PROFILE)
  expect(localStorage.getItem('quenrix.oramel.you.ann')).toBe(kept)
  // Opening works again, but the wallet now belongs to bob. Ann's profile can be read, yet a save
  // under her address must change nothing.
  facade.set({ wallet: { oramelOpen: (box) => box.replace('box ', ''), identityAddress: { address: 'bob', pub: '' } } })
  expect((await loadProfile('ann')).note).toBe('I mend boats')
  await saveProfile('ann', DEFAULT_PROFILE)
  expect(localStorage.getItem('quenrix.oramel.you.ann')).toBe(kept)
})

test('the newest 60 conversations are kept, as far as there is room for them', async () => {
  // The times run from 0 to 60, so c0 is the oldest and the one to go. What is loaded comes newest
  // first, from c60 to c1.
  const many = Array.from({ length: 61 }, (_, t) => convo(`c${t}`, t))
  await saveChats('ann', many)
  const kept = await loadChats('ann')
  expect([kept.length, kept[0]?.id, kept.at(-1)?.id]).toEqual([60, 'c60', 'c1'])
  const long = (id: string, t: number) => convo(id, t, [turn('?', 'é'.repeat(300_000))])
  // There is room for two of the long conversations, c and b. The third, a, is left out, but the
  // older and tiny d still fits, so one that is too big doesn't end the search.
  expect(fitting([long('a', 1), long('b', 2), long('c', 3), convo('d', 0)]).map(({ id }) => id)).toEqual([
    'c',
    'b',
    'd',
  ])
})

const PROFILE = { ...DEFAULT_PROFILE, words: 'Falmouth' }
const outgoing = (given: Convo, convos: Convo[] = [], profile = PROFILE) =>
  buildOutgoing(given, 'And now?', { profile, convos, own: [] })

test('only the last 40 messages of a conversation are sent, without tool calls and failed answers', () => {
  const said = Array.from({ length: 25 }, (_, n) => turn(`q${n}`, `a${n}`))
  expect(outgoing(convo('a', 1, said)).messages).toHaveLength(40)
  // 25 turns make 50 messages, and the question makes 51. Keeping the last 40 drops eleven, q0 to
  // q5, so the list starts with an answer.
  expect(outgoing(convo('a', 1, said)).messages[0]).toEqual({ role: 'assistant', content: 'a5' })
  // The first answer is nothing but a tool call, so it is empty once stripped and its question
  // goes with it. The second has an error. The third keeps its words, with the gap closed up.
  const odd = [
    turn('one', '```use\nmath: 1\n```'),
    turn('two', 'half', { err: 'It stopped.' }),
    turn('three', 'Look.\n\n```use\nmath: 1\n```\n\n\nTwo.'),
  ]
  expect(outgoing(convo('a', 1, odd)).messages.map(({ content }) => content)).toEqual([
    'three',
    'Look.\n\nTwo.',
    'And now?',
  ])
})

test('the assistant remembers the last good exchange of four other conversations with the same persona', () => {
  const others = [
    convo('a', 1, [turn('good', 'yes'), turn('bad', 'half', { err: 'No.' })]),
    convo('b', 2, [turn('b', 'b')], { persona: 'harbour' }),
    ...[3, 4, 5, 6].map((t) => convo(`c${t}`, t, [turn(`q${t}`, `a${t}`)])),
  ]
  // c6 is the conversation being asked in and b has another persona, so neither counts. In a, the
  // last turn failed, so the one before it is taken.
  expect(earlierExchanges(others, { id: 'c6', persona: 'oramel' }).map(({ q }) => q)).toEqual([
    'q5',
    'q4',
    'q3',
    'good',
  ])
  expect(outgoing(convo('x', 9), others, { ...PROFILE, on: false, note: 'I bake' }).you).toBeUndefined()
  expect(outgoing(convo('x', 9), [], { ...PROFILE, note: '  ' }).you).toBeUndefined()
})

test('details are hidden before a text is cut, so that not even half a name or email address is sent', () => {
  const fakes = { swaps: [{ real: 'Falmouth', fake: 'Milo', kind: 'word' as const }] }
  // The lengths move the cut through the private words. At 235 the name starts at index 236, so
  // cutting the question at 240 first would leave "Falm", which is no longer recognised. At 225
  // the email address starts at 471, and a cut at 480 would leave "bob.tanne".
  for (let before = 225; before < 242; before++) {
    const q = `${'x'.repeat(before)} Falmouth`
    const a = `${'x'.repeat(before + 240)} Milo bob.tanner@mail.example`
    const { you } = outgoing(convo('x', 9), [convo('a', 1, [turn(q, a)], fakes)])
    expect(you?.before?.[0]?.q.length).toBeLessThanOrEqual(240)
    expect(you?.before?.[0]?.a.length).toBeLessThanOrEqual(480)
    expect(JSON.stringify(you)).not.toMatch(/Fal|bob/)
  }
})

test('if the user turns hiding off, everything is sent as it is', () => {
  const given = convo('a', 1, [turn('Where?', 'In Milo.')], {
    swaps: [{ real: 'Falmouth', fake: 'Milo', kind: 'word' }],
  })
  const { messages, hidden, sent } = outgoing(given, [], { ...PROFILE, hide: false })
  expect([messages[1]?.content, hidden, sent]).toEqual(['In Falmouth.', 0, 'And now?'])
})
