/*
 * Checks that sending keeps the name and the address together while a lookup is still running. The
 * lookup is held open, the field is changed, and only then does the answer arrive.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY } from '../../../../test/samples.ts'
import type { LibraryItem } from '../data/items.ts'
import { PieceActions } from './actions.tsx'

const owl: LibraryItem = {
  key: 'a_0',
  origin: 'a_0',
  folder: 'files',
  name: 'Owl',
  contentType: null,
  size: null,
  tags: [],
  collection: null,
  fields: null,
  urls: () => [],
  cover: null,
}

test('a piece is sent to the person that the question names, even if another name was typed in the meantime', async () => {
  // Gets the resolve function of the pending request, so that the test decides when the lookup
  // ends.
  let answer = (_: Response) => {}
  const putBack = answerRequests(
    () =>
      new Promise((resolve) => {
        answer = resolve
      }),
  )
  const facade = fakeFacade({ wallet: { sendAsset: { txid: 'f' } as never } })
  const run = (_: string, task: () => Promise<void>) => void task()
  render(<PieceActions item={owl} work={{ doing: null, run, tell() {} }} onDone={() => {}} />)
  const to = screen.getByLabelText('Send it to')
  fireEvent.change(to, { target: { value: '$al' } })
  fireEvent.click(screen.getByRole('button', { name: 'Send it' }))
  // The field now says $alice, but the lookup was started for $al.
  fireEvent.change(to, { target: { value: '$alice' } })
  answer(Response.json({ address: IDENTITY.address }))
  await screen.findByText('Send Owl to $al?')
  // The form's button and the question's button have the same label. The question is drawn later,
  // so its button is the last one.
  fireEvent.click(screen.getAllByRole('button', { name: 'Send it' }).at(-1) ?? to)
  expect(facade.argsOf('wallet.sendAsset')).toEqual([['a_0', IDENTITY.address]])
  putBack()
})
