import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, onTestFinished, test, vi } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { stagedPictures } from '#people/chat/memes/references.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY } from '../../../../test/samples.ts'
import { MemeAdder } from './adder.tsx'

test('the chat does not show the released preview of a meme that is added after its form was closed', async () => {
  fakeFacade({ wallet: { signRecord: (record) => ({ ...record, address: '', pub: '', sig: '' }), feeRate: 1 } })
  let answer = (_: Response) => {}
  const order = new Promise<Response>((resolve) => {
    answer = resolve
  })
  const ordered = vi.fn(() => order)
  onTestFinished(
    answerRequests(async (url) => (url.includes('/sponsor/inscribe') ? ordered() : Response.json({ found: false }))),
  )
  const { container, unmount } = render(<MemeAdder me={IDENTITY.address} onPick={() => {}} onDone={() => {}} />)
  const files = [new File(['fox'], 'fox.png', { type: 'image/png' })]
  for (const input of container.querySelectorAll('input')) fireEvent.change(input, { target: { files } })
  fireEvent.click(await screen.findByText('Add it to the library'))
  await vi.waitFor(() => expect(ordered).toHaveBeenCalled())
  unmount()
  await act(async () => answer(Response.json({ txid: 'ab'.repeat(32) })))
  expect([...stagedPictures]).toEqual([])
})
