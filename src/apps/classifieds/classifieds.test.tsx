/*
 * Checks that an unfinished ad outlives the component: it types a title, unmounts the app, mounts
 * it again and expects the same title in the form.
 */
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY } from '../../../test/samples.ts'
import Classifieds from './classifieds.tsx'

/**
 * Does nothing until a test swaps the request function, so the cleanup can call it either way.
 */
let putBack = () => {}
afterEach(() => {
  cleanup()
  putBack()
})

test('an ad that is being written is still there after the window was closed', async () => {
  // Every request fails with 503, which shows that the draft doesn't depend on the server.
  putBack = answerRequests(async () => new Response('{}', { status: 503 }))
  fakeFacade({ wallet: { identityAddress: IDENTITY, signer: { ...IDENTITY, via: 'quenrix' } } })
  const title = () => screen.getByLabelText<HTMLInputElement>('title')
  const begin = () => fireEvent.click(screen.getByRole('button', { name: 'post to classifieds' }))
  const { unmount } = render(<Classifieds walletName="Ada" />)
  begin()
  fireEvent.change(title(), { target: { value: 'A red kite' } })
  unmount()
  render(<Classifieds walletName="Ada" />)
  begin()
  expect(title().value).toBe('A red kite')
})
