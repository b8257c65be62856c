import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { Votes } from './votes.tsx'

test.each([
  ['Vote up', { likes: 3, dislikes: 1 }, '2', '2'],
  ['Vote down', { likes: 2, dislikes: 2 }, '0', '0'],
  ['Vote up', { likes: 3, dislikes: 6 }, '2', '-3'],
  ['Vote down', { likes: 9, dislikes: 2 }, '0', '7'],
])("a vote counts once, and hides nobody else's: %s, then %o", (name, counted, shown, later) => {
  fakeFacade({})
  const post = (votes: object) => <Votes post={{ txid: `${name} ${later}`, ...votes } as never} tell={() => {}} />
  const view = render(post({ likes: 2, dislikes: 1 }))
  fireEvent.click(screen.getByRole('button', { name }))
  expect(screen.getByText(shown)).toBeTruthy()
  view.rerender(post(counted))
  expect(screen.getByText(later)).toBeTruthy()
})
