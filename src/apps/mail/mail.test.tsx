/*
 * Runs the whole of Mail against a fake wallet and a fake network, and checks what becomes of a
 * letter while it is written, sent or left. A test sets the answers to requests and the facade
 * before it renders, because Mail asks for its owner and checks for mail as soon as it opens. Most
 * steps then wait for the user's address to appear, since Mail can't find the letters of an
 * identity before it knows which one is in front. Unmounting and rendering again stands for
 * closing and reopening the window.
 */
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { announce, listen } from '#common/events.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { writingAt } from '#ui/controls/draft.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY, sealOf } from '../../../test/samples.ts'
import { changeMailBox } from './boxes.ts'
import Mail from './mail.tsx'

/**
 * `signer` and `identityAddress` name the same identity here, and the letters are sealed for its
 * address.
 */
const ADAS_WALLET = {
  varnokKept: sealOf(() => IDENTITY.address),
  identityAddress: IDENTITY,
  signer: { ...IDENTITY, via: 'quenrix' },
} as const
/**
 * Puts the real request handling back. Each test assigns it, and until then it does nothing.
 */
let putBack = () => {}
afterEach(() => {
  // Unmount first, so that Mail is gone before its requests and its storage change.
  cleanup()
  putBack()
  localStorage.clear()
})

test('when a slow letter is sent at last, the next one that the user has begun stays open', async () => {
  putBack = answerRequests(async () => Response.json({ display: '$ada' }))
  // Set anew by each call of `send`, so the test decides when the latest letter counts as sent.
  let arrive = () => {}
  fakeFacade({
    wallet: ADAS_WALLET,
    mail: {
      list: [],
      send: ({ to }) =>
        new Promise((resolve) => {
          const mail = {
            p: 'vykmail',
            from: 'ada',
            to,
            subject: '',
            text: '',
            inReplyTo: null,
            t: 1,
            pub: '',
            sig: 's',
          }
          arrive = () => resolve({ sent: to, failed: [], mail: mail as never })
        }),
    },
  })
  render(<Mail />)
  await screen.findByText(/^ada@/)
  const write = (to: string) => {
    fireEvent.click(screen.getByRole('button', { name: 'Write' }))
    fireEvent.change(screen.getByLabelText('To'), { target: { value: to } })
  }
  write('#72')
  fireEvent.click(screen.getByRole('button', { name: 'Send' }))
  fireEvent.click(screen.getByRole('button', { name: /Cancel/ }))
  // Write opens the letter to #72 again, and typing "#8" makes a new version of it. When the first
  // sending ends, `leave` sees that the open version is not the one that was sent, and does not
  // close it.
  write('#8')
  await act(async () => arrive())
  expect(await screen.findByText('Sent to #72.')).toBeTruthy()
  expect(screen.getByLabelText<HTMLInputElement>('To').value).toBe('#8')

  // If Mail is closed in the meantime, the letter must not look unsent for ever.
  fireEvent.click(screen.getByRole('button', { name: 'Send' }))
  cleanup()
  render(<Mail />)
  await screen.findByText(/^ada@/)
  fireEvent.click(screen.getByRole('button', { name: 'Write' }))
  expect(screen.getByLabelText<HTMLInputElement>('To').value).toBe('#8')
  // The answer goes to the Mail that was closed. Its `leave` takes the letter off the list of
  // begun letters, and the new Mail, which is subscribed to that list, closes its page.
  await act(async () => arrive())
  expect(screen.queryByLabelText('To')).toBeNull()
})

test('a letter to Mira Lund, who took that name today, does not go to the strangers $mira and $lund', async () => {
  // One answer serves all requests, so it holds both the user's own name and the list of faces.
  putBack = answerRequests(async () => Response.json({ display: '$ada', faces: [{ a: '1', n: 'Mira Lund' }] }))
  // `send` may fail here, because the test looks only at the recipients that it was given.
  const { argsOf } = fakeFacade({ wallet: ADAS_WALLET, mail: { list: [], send: new Error('No network.') } })
  render(<Mail />)
  await screen.findByText(/^ada@/)
  fireEvent.click(screen.getByRole('button', { name: 'Write' }))
  fireEvent.change(screen.getByLabelText('To'), { target: { value: 'Mira Lund' } })
  fireEvent.click(screen.getByRole('button', { name: 'Send' }))
  // The space in the name makes Mail load the faces again before it sends, so the call comes
  // later. It must hold one recipient, not one for each word.
  await waitFor(() => expect(argsOf('mail.send')).toMatchObject([[{ to: ['Mira Lund'] }]]))
})

test('a letter that was sent is not offered for sending again, even if the wallet was locked before its copy was kept', async () => {
  putBack = answerRequests(async () => Response.json({ display: '$ada' }))
  const mail = { p: 'vykmail', from: 'ada', subject: '', text: '', inReplyTo: null, t: 1, pub: '', sig: 's' } as const
  // Makes keeping the copy fail after `send` has already succeeded.
  const varnokKept = async () => {
    throw new Error('The wallet is locked.')
  }
  fakeFacade({
    wallet: { ...ADAS_WALLET, varnokKept },
    mail: { list: [], send: async ({ to }) => ({ sent: to, failed: [], mail: { ...mail, to } }) },
  })
  render(<Mail />)
  await screen.findByText(/^ada@/)
  fireEvent.click(screen.getByRole('button', { name: 'Write' }))
  fireEvent.change(screen.getByLabelText('To'), { target: { value: '#72' } })
  fireEvent.click(screen.getByRole('button', { name: 'Send' }))
  await screen.findByText('The wallet is locked.')
  // Mail calls `leave` before it stores the copy, so the letter is no longer among those begun
  // when the storing fails. In the other order, "#72" would be back in the field.
  fireEvent.click(screen.getByRole('button', { name: 'Write' }))
  expect(screen.getByLabelText<HTMLInputElement>('To').value).toBe('')
})

test('a letter that is being written is kept when the user opens another one, goes back or closes the window', async () => {
  putBack = answerRequests(async () => Response.json({ display: '$ada' }))
  fakeFacade({
    wallet: ADAS_WALLET,
    mail: { list: [] },
  })
  const mail = { p: 'vykmail', from: 'bob', to: ['ada'], subject: 'Boats', text: '', inReplyTo: null, t: 1 } as const
  // The change has to return a new list, because the same one would count as no change. `to` is
  // given again, because `as const` made the first one read-only.
  await changeMailBox(IDENTITY.address, 'inbox', () => [
    { id: 'a', mail: { ...mail, to: ['ada'], pub: '', sig: '' }, verified: true },
  ])
  const { unmount } = render(<Mail />)
  await screen.findByText(/^ada@/)
  const write = () => fireEvent.click(screen.getByRole('button', { name: 'Write' }))
  const letter = () => screen.getByLabelText<HTMLTextAreaElement>('Letter')
  write()
  fireEvent.change(letter(), { target: { value: 'Dear Bob' } })
  // In a wide window, the list is next to the letter.
  fireEvent.click(await screen.findByText('Boats'))
  write()
  expect(letter().value).toBe('Dear Bob')
  // Cancel is the arrow at the top. A phone's back key does the same.
  fireEvent.click(screen.getByRole('button', { name: /Cancel/ }))
  // The same name leads to the begun letters that Mail itself keeps, so the test can watch them
  // change.
  const kept = writingAt('mail', { begun: [] as unknown[] })
  const howMany: number[] = []
  // Notes the number of begun letters after each change. A 0 would mean that the letter was taken
  // out before its next version was put in, and an app that ended in between would lose it.
  kept.subscribe(() => howMany.push(kept.now().begun.length))
  write()
  expect(letter().value).toBe('Dear Bob')
  // The phone may end the app just then.
  expect(howMany).not.toContain(0)
  unmount()
  const again = render(<Mail />)
  // On a slow phone, the user presses it before Mail knows whose letters to look for.
  write()
  // At first, Write opens a blank letter. Once the owner is known, `onOwner` puts the begun one in
  // its place, so the test has to wait.
  await waitFor(() => expect(letter().value).toBe('Dear Bob'))
  again.unmount()
  render(<Mail />)
  await screen.findByText(/^ada@/)
  write()
  expect(letter().value).toBe('Dear Bob')
  // Without its text this letter is blank, and `keepOpen` drops blank letters from those begun.
  fireEvent.change(letter(), { target: { value: '' } })
  fireEvent.click(screen.getByRole('button', { name: /Cancel/ }))
  write()
  expect(letter().value).toBe('')
})

test('an empty reply does not replace a letter that was begun, and other identities do not see that letter', async () => {
  putBack = answerRequests(async () => Response.json({ display: '$ada' }))
  // The fake wallet reads this through functions at each call, so a new value counts without a new
  // facade.
  let me = IDENTITY
  fakeFacade({
    wallet: {
      varnokKept: sealOf(() => me.address),
      identityAddress: async () => me,
      signer: async () => ({ ...me, via: 'quenrix' }),
    },
    mail: { list: [] },
  })
  const mail = { p: 'vykmail', from: 'bob', to: ['ada'], subject: 'Boats', text: '', inReplyTo: null, t: 1 } as const
  await changeMailBox(IDENTITY.address, 'inbox', () => [
    { id: 'a', mail: { ...mail, to: ['ada'], pub: '', sig: '' }, verified: true },
  ])
  render(<Mail />)
  await screen.findByText(/^ada@/)
  const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }))
  const letter = () => screen.getByLabelText<HTMLTextAreaElement>('Letter')
  const speakAs = async (who: typeof IDENTITY) => {
    // Change the identity before the event, because the event makes Mail ask the wallet who is in
    // front.
    me = who
    await act(async () => announce('quenrix:signer'))
    await screen.findByText(/^ada@/)
  }
  press('Write')
  fireEvent.change(letter(), { target: { value: 'Dear Bob' } })
  fireEvent.click(screen.getByText('Boats'))
  // Nothing is typed into this reply, so it is still `untouchedReply` and is not kept. Write
  // therefore finds the earlier letter as the last one begun.
  press('Reply')
  fireEvent.click(screen.getByText('Boats'))
  press('Write')
  expect(letter().value).toBe('Dear Bob')
  await speakAs({ ...IDENTITY, address: '1Other' })
  expect(screen.queryByLabelText('Letter')).toBeNull()
  // Begun letters are stored with the address of their writer, and `lastBegun` skips those of
  // other addresses. That is why this page is blank, and why the letter is back after the next
  // switch.
  press('Write')
  expect(letter().value).toBe('')
  await speakAs(IDENTITY)
  press('Write')
  expect(letter().value).toBe('Dear Bob')
})

test('after Mail was closed, the user is not told that its automatic check failed', async () => {
  putBack = answerRequests(async () => Response.json({ display: '$ada' }))
  let fail = () => {}
  fakeFacade({
    wallet: ADAS_WALLET,
    mail: {
      // The check that Mail starts on opening hangs until the test calls `fail`.
      list: () =>
        new Promise((_, reject) => {
          fail = () => reject(new Error('The mailbox could not be reached.'))
        }),
    },
  })
  const told: string[] = []
  const stop = listen('quenrix:told', ({ text }) => told.push(text))
  const { unmount } = render(<Mail />)
  await screen.findByText(/^ada@/)
  unmount()
  // `check` turns the error into a message, but then finds that the window is no longer shown and
  // drops it.
  await act(async () => fail())
  stop()
  expect(told).toEqual([])
})
