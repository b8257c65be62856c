import { act, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY } from '../../../test/samples.ts'
import Mail from './mail.tsx'

let putBack = () => {}
afterEach(() => {
  putBack()
  localStorage.clear()
})

test('a letter that is sent late does not close the next one', async () => {
  putBack = answerRequests(async () => Response.json({ display: '$ada' }))
  let arrive = () => {}
  fakeFacade({
    wallet: { identityAddress: IDENTITY, signer: { ...IDENTITY, via: 'quenrix' } },
    mail: {
      list: [],
      send: ({ to }) =>
        new Promise((resolve) => {
          const mail = {
            ...{ p: 'vykmail', from: 'ada', to, subject: '', text: '', inReplyTo: null, t: 1 },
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
  write('#8')
  await act(async () => arrive())
  expect(await screen.findByText('Sent to #72.')).toBeTruthy()
  expect(screen.getByLabelText<HTMLInputElement>('To').value).toBe('#8')
})
