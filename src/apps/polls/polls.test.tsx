import { fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { unixNow } from '#common/clock.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY } from '../../../test/samples.ts'
import Polls from './polls.tsx'

let putBack = () => {}
afterEach(() => putBack())

test('an election that is being written outlasts a look at another poll', async () => {
  const poll = { txid: 'ab'.repeat(32), question: 'Rye or white?', options: ['Rye', 'White'], closes: unixNow() + 999 }
  putBack = answerRequests(async () => Response.json({ polls: [{ ...poll, mode: 'open', status: 'open' }] }))
  fakeFacade({ wallet: { identityAddress: IDENTITY, signer: { ...IDENTITY, via: 'quenrix' } } })
  render(<Polls walletName="Ann" />)
  const ask = () => fireEvent.click(screen.getByRole('button', { name: /^Ask|New|election/i }))
  const question = () => screen.getByLabelText<HTMLInputElement>('The question')
  await screen.findByText('Rye or white?')
  ask()
  fireEvent.change(question(), { target: { value: 'Who keeps the lantern money?' } })
  // In a wide window the polls stand beside it.
  fireEvent.click(screen.getByText('Rye or white?'))
  ask()
  expect(question().value).toBe('Who keeps the lantern money?')
})
