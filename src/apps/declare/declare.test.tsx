import { fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY } from '../../../test/samples.ts'
import Declare from './declare.tsx'

let putBack = () => {}
afterEach(() => putBack())

test('a claim that is being written outlasts a look at a title', async () => {
  putBack = answerRequests(async (url) =>
    Response.json(url.includes('/titles') ? { titles: [{ slug: 'chess', title: 'chess' }] } : { title: 'chess' }),
  )
  fakeFacade({ wallet: { identityAddress: IDENTITY, signer: { ...IDENTITY, via: 'quenrix' } } })
  render(<Declare />)
  const why = () => screen.getByLabelText<HTMLTextAreaElement>('Why (optional)')
  // In a wide window the form stands beside the titles.
  fireEvent.change(why(), { target: { value: 'Nine years of early mornings.' } })
  fireEvent.click(await screen.findByText('chess'))
  expect(screen.queryByLabelText('Why (optional)')).toBeNull()
  fireEvent.click(screen.getByRole('button', { name: 'Declare' }))
  expect(why().value).toBe('Nine years of early mornings.')
})
