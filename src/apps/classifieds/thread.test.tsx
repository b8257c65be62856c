/*
 * Tests the private thread under an ad against a faked wallet and faked server answers. `beMe`
 * sets up the wallet, `useRequest` answers by address and method, and `show` draws the thread with
 * Mira. The cases cover the order in which messages arrive, the warning about the other person's
 * key, and what happens to an unsent text.
 */
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { useRequest } from '#common/request.ts'
import { type FacadeAnswers, fakeFacade } from '../../../test/fake-facade.ts'
import { person } from '../../../test/person.ts'
import { IDENTITY } from '../../../test/samples.ts'
import { Thread } from './thread.tsx'

const room = `dm:a:${IDENTITY.address}`
/**
 * A wallet that can sign and lock messages. A test adds only what it needs on top, such as its own
 * `dmUnlock`, since later fields replace earlier ones.
 */
const beMe = (more: FacadeAnswers['wallet'] = {}) =>
  fakeFacade({
    wallet: {
      identityAddress: IDENTITY,
      // Returns the record with a fixed signature, which is enough because the answers below don't
      // check it.
      signRecord: async (record) => ({ ...record, pub: IDENTITY.pub, sig: 's' }),
      dmLock: 'box',
      varnokSeal: { id: '', box: '' },
      varnokKept: '',
      ...more,
    },
  })
/**
 * `me` can be changed to draw the same thread for another identity.
 */
const show = (me = IDENTITY.address) =>
  render(
    <Thread who="a" me={me} name="Mira" hidden={false} since={0} placeholder="Ask">
      A boat
    </Thread>,
  )

let restore = () => {}
afterEach(() => restore())

test('a message shows only once, even if the app also reads it from the network while sending it', async () => {
  const said = { id: 5, room, from: IDENTITY.address, pub: IDENTITY.pub, enc: '1', body: 'box' }
  // Collects one function per message being decrypted, so the test decides when each decryption
  // ends.
  const openers: (() => void)[] = []
  beMe({ dmUnlock: () => new Promise<string>((resolve) => openers.push(() => resolve('is it still there'))) })
  // Replaced as soon as the promise below is created; it lets the sending release the waiting
  // read.
  let arrive = () => {}
  const arrived = new Promise<void>((resolve) => {
    arrive = resolve
  })
  restore = useRequest(async (url, init) => {
    if (url.includes('/api/session')) return Response.json({ token: 't', addr: IDENTITY.address })
    if (url.includes('/chat/dm/')) return Response.json({ room, other: 'a', otherPub: IDENTITY.pub })
    // Reading waits until the message has been posted, so the read returns the very message that
    // is still being sent.
    if (init?.method !== 'POST') return arrived.then(() => Response.json({ messages: [said] }))
    arrive()
    // Answer only once the app has begun to decrypt the same message, which it has also read from the network.
    await vi.waitUntil(() => openers.length > 0)
    return Response.json({ message: said })
  })
  show()
  fireEvent.change(await screen.findByRole('textbox'), { target: { value: 'is it still there' } })
  fireEvent.click(screen.getByRole('button', { name: 'Send' }))
  // Two decryptions of the same message are now under way: one from the read and one from the
  // answer to the sending.
  await waitFor(() => expect(openers).toHaveLength(2))
  await act(async () => {
    // Both finish in the same step, so neither has been shown when the other one ends.
    for (const open of openers) open()
  })
  // The text field is left out of the search, because it may contain the same words.
  expect(await screen.findAllByText('is it still there', { selector: ':not(textarea)' })).toHaveLength(1)
})

test('sending a message also shows what the other person wrote just before it', async () => {
  const own = { id: 6, room, from: IDENTITY.address, pub: IDENTITY.pub, enc: '1', body: 'is it still there' }
  // Its id is lower than that of the user's own message, so a reader that moves on to 6 after
  // sending would pass over it.
  const theirs = { ...own, id: 5, from: 'a', body: 'it is sold' }
  beMe({ dmUnlock: async (box) => box })
  const said: (typeof own)[] = []
  restore = useRequest(async (url, init) => {
    if (url.includes('/api/session')) return Response.json({ token: 't', addr: IDENTITY.address })
    if (url.includes('/chat/dm/')) return Response.json({ room, other: 'a', otherPub: IDENTITY.pub })
    if (init?.method === 'POST') {
      // Both messages appear on the server at once, but the answer mentions only the user's own.
      // The other one can only come from a read.
      said.push(theirs, own)
      return Response.json({ message: own })
    }
    // Returns only ids above the one asked for: after=5 leaves out the message "it is sold", while
    // a request without the parameter gets everything.
    const after = Number(/after=(\d+)/.exec(url)?.[1] ?? 0)
    return Response.json({ messages: said.filter(({ id }) => id > after) })
  })
  show()
  // Hide the page, because a hidden page does not read again on a timer.
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  // Waits for the first, empty read, so that it can't be what brings in the other message later.
  await screen.findByText('No messages yet. Say hello.')
  fireEvent.change(screen.getByRole('textbox'), { target: { value: own.body } })
  fireEvent.click(screen.getByRole('button', { name: 'Send' }))
  await screen.findByText('it is sold')
})

test("a thread whose other key is not from their wallet has a warning, and doesn't say that only two can read it", async () => {
  beMe()
  // Read anew at each request, so the second half of the test can answer with another key.
  let { pub } = IDENTITY
  restore = useRequest(async (url) => {
    if (url.includes('/api/session')) return Response.json({ token: 't', addr: IDENTITY.address })
    return Response.json(url.includes('/chat/dm/') ? { room, other: 'a', otherPub: pub } : { messages: [] })
  })
  const promise = /only the two of you/
  const warning = /a key for Mira that is not from their wallet/
  show()
  await screen.findByText(promise)
  expect(screen.queryByText(warning)).toBeNull()
  cleanup()
  // The other person's address stays the same and only the key differs, so the key alone must
  // bring up the warning.
  pub = person('eve').pub
  show()
  await screen.findByText(warning)
  expect(screen.queryByText(promise)).toBeNull()
})

test('a message that is being written survives closing the thread and a failed sending, but other identities do not see it', async () => {
  beMe()
  let refuse = () => {}
  restore = useRequest(async (url, init) => {
    if (url.includes('/api/session')) return Response.json({ token: 't', addr: IDENTITY.address })
    if (url.includes('/chat/dm/')) return Response.json({ room, other: 'a', otherPub: IDENTITY.pub })
    if (init?.method !== 'POST') return Response.json({ messages: [] })
    // The sending stays open until `refuse` is called, which gives the test time to close and
    // reopen the thread meanwhile.
    return new Promise((resolve) => {
      refuse = () => resolve(Response.json({ error: 'Slow down.' }, { status: 429 }))
    })
  })
  // Removes the thread and draws it again, so whatever is still in the field was kept outside the
  // component.
  const open = async (me?: string) => {
    cleanup()
    show(me)
    return screen.findByRole<HTMLTextAreaElement>('textbox')
  }
  fireEvent.change(await open(), { target: { value: 'is it still there' } })
  expect((await open()).value).toBe('is it still there')
  fireEvent.click(screen.getByRole('button', { name: 'Send' }))
  // While the message is on its way the field can't be edited, even in a newly opened thread.
  expect((await open()).readOnly).toBe(true)
  // Repeats because `refuse` does nothing until the request has arrived, and the refusal then
  // takes a moment to reach the field. Further calls have no effect on a settled promise.
  await vi.waitFor(async () => {
    refuse()
    expect((await open()).readOnly).toBe(false)
  })
  expect((await open()).value).toBe('is it still there')
  // Same room and same person, but another identity: the unsent text belongs to the one who wrote
  // it.
  expect((await open('another identity')).value).toBe('')
})
