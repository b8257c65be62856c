/*
 * Checks what the chat's box and its button do with the one chat state that the whole page shares.
 * Because that state outlives a test, each test ends by unmounting and calling `forgetChat`.
 */
import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useRequest } from '#common/request.ts'
import { clearNotices, postNotification } from '#ui/notices/notices.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY } from '../../../../test/samples.ts'
import { changeChat, chatNow, forgetChat } from '../chat.ts'
import { ChatKey } from '../chat-key.tsx'
import { startListening } from '../listening/start.ts'
import ChatBox from './box.tsx'

test('"New group" only appears once the chat knows who the user is', async () => {
  fakeFacade({ wallet: { identityAddress: IDENTITY } })
  const restore = useRequest(async () => Response.json({}))
  changeChat({ open: true, tab: 'chats' })
  const { unmount } = render(<ChatBox phone onFull={() => {}} />)
  // `knowsMe` is still false here, so the tab shows a spinner in place of the list with this
  // button.
  expect(screen.queryByRole('button', { name: 'New group' })).toBeNull()
  const stop = await act(async () => startListening())
  await screen.findByRole('button', { name: 'New group' })
  expect(chatNow().me).toBe(IDENTITY.address)
  stop()
  unmount()
  forgetChat()
  restore()
})

test('the chat button opens the tab with the new messages that it counts', () => {
  // This notice has no `go`, so it does not count as public, and the click switches from the
  // general tab to the chats.
  postNotification({ app: 'varnok', key: 'one', title: 'Mira · to you', quiet: true })
  const { unmount } = render(<ChatKey phone />)
  fireEvent.click(screen.getByRole('button', { name: 'Varnok, 1 new' }))
  expect(chatNow()).toMatchObject({ open: true, tab: 'chats' })
  unmount()
  clearNotices()
  forgetChat()
})
