/*
 * Mounts the general room with a fake wallet and a database in memory, and checks the switch that
 * hides the user's name. One test takes an unsent text and its switch through a lock and back, the
 * other reads the warning beside the field. `fake-indexeddb/auto` is imported first, so that the
 * global database is in place before other modules load. The chat's state outlives a test, so each
 * test forgets it at the end.
 */
import 'fake-indexeddb/auto'
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { expect, onTestFinished, test } from 'vitest'
import { announce } from '#common/events.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { answerOf, inDatabase } from '#common/storage/indexed-db.ts'
import { keepDrafts } from '#ui/controls/draft.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { CHAT_WALLET, IDENTITY, sealOf } from '../../../../test/samples.ts'
import { changeChat, forgetChat } from '../chat.ts'
import { General } from './general.tsx'

test('a message that was begun without a name is still without one after a lock', async () => {
  fakeFacade({ wallet: { ...CHAT_WALLET, varnokKept: sealOf(() => IDENTITY.address) } })
  onTestFinished(answerRequests(async () => Response.json({})))
  onTestFinished(forgetChat)
  // Called once before the lock and once after it, so both times the room starts in the same way.
  const open = () => {
    keepDrafts()
    render(<General onName={() => {}} onPicture={() => {}} />)
  }
  open()
  fireEvent.click(screen.getByRole('button', { name: 'Say it without your name' }))
  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'They pay us too late.' } })
  announce('quenrix:locking')
  // The event gives nothing to wait for, so the records are counted again and again until the
  // draft is stored.
  const onDisk = () => inDatabase(['quenrix.drafts', 'sealed'], 'readonly', (store) => answerOf(store.count()))
  await expect.poll(onDisk).toBe(1)
  // From here on, neither the mounted room nor the chat's state can supply the text.
  cleanup()
  forgetChat()

  open()
  await waitFor(() => expect(screen.getByRole<HTMLTextAreaElement>('textbox').value).toBe('They pay us too late.'))
  // `getByRole` throws if no field has this name, so this line is a check without `expect`.
  screen.getByRole('textbox', { name: 'Message the general chat as Anonymous' })
  // If the user goes on with another wallet and says things there with a name, this text must not get one.
  act(() => changeChat({ me: '1Other' }))
  screen.getByRole('textbox', { name: 'Message the general chat' })
})

test('whoever hides their name reads that their key still signs what they say', async () => {
  fakeFacade({ wallet: CHAT_WALLET })
  onTestFinished(answerRequests(async () => Response.json({})))
  onTestFinished(forgetChat)
  render(<General onName={() => {}} onPicture={() => {}} />)
  // The warning must be missing at first, or finding it after the click would prove nothing.
  expect(screen.queryByText(/your key signs it/)).toBeNull()
  fireEvent.click(screen.getByRole('button', { name: 'Say it without your name' }))
  await screen.findByText(/your key signs it/)
})
